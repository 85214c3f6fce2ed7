// Addresses of outside services and the values of this build, in one record.
// Tests replace the values; paths stand where they are used.

export const SERVICES = {
  steamApi: 'https://api.steampowered.com',
  steamStore: 'https://store.steampowered.com',
  steamCommunity: 'https://steamcommunity.com',
  /** Below `/steam/apps/`. */
  steamClassicImages: 'https://cdn.cloudflare.steamstatic.com',
  /** Below `/store_item_assets/` and `/community_assets/`. */
  steamAssets: 'https://shared.steamstatic.com',
  /** The pictures of announcements. */
  steamClanImages: 'https://clan.akamai.steamstatic.com/images',
  steamTrailers: 'https://video.akamai.steamstatic.com',
  steamStaticDomain: 'steamstatic.com',
  achievementIconServers: [
    'shared.steamstatic.com',
    'shared.akamai.steamstatic.com',
    'cdn.cloudflare.steamstatic.com',
    'steamcdn-a.akamaihd.net',
    'media.steampowered.com',
  ],
  /** The files of `steamAssets`, for where that server cannot be reached. */
  steamAssetsElsewhere: 'https://shared.akamai.steamstatic.com',
  epicStore: 'https://store.epicgames.com',
  xbox: 'https://www.xbox.com',
  ubisoftStore: 'https://store.ubisoft.com',
  ea: 'https://www.ea.com',
  gog: 'https://www.gog.com',
  sgdb: 'https://www.steamgriddb.com',
  sgdbDomain: 'steamgriddb.com',
  youtube: 'https://www.youtube.com',
  /** The same player, for pages that must not be tracked. */
  youtubeNoCookie: 'https://www.youtube-nocookie.com',
  youtubeThumbs: 'https://i.ytimg.com',
  itunes: 'https://itunes.apple.com',
  wikipedia: 'https://en.wikipedia.org',
  wikiNetworks: ['fandom.com', 'wiki.gg'],
  liveEvents: 'https://api.warframe.com',
  liveEventsMirror: 'https://api.warframestat.us',
  logoService: 'https://unavatar.io',
  github: 'https://github.com',
  githubApi: 'https://api.github.com',
  feedbackForms: 'https://forms.invalid',
};

export const BUILD = {
  /** No such account can exist: a real release sets its own. */
  REPO_OWNER: 'owner_not_set',
  UPDATE_FEED_URL: 'https://updates.invalid/zolvarin/',
  EMBED_REFERER_ORIGIN: 'https://www.dunmarrow.example',
  FEEDBACK_FORM_ID: 'feedback',
  DEFAULT_SGDB_KEY: '',
};

/** Storefronts and sign-in pages: the shop browser blocks nothing there, and lets them open payment windows. */
export const ADBLOCK_PAGE_ALLOW = [
  'steampowered.com',
  'steamcommunity.com',
  'steamstatic.com',
  'steamgames.com',
  'steamusercontent.com',
  'gog.com',
  'epicgames.com',
  'ea.com',
  'ubisoft.com',
  'humblebundle.com',
  'fanatical.com',
  'greenmangaming.com',
  'itch.io',
  'battle.net',
  'xbox.com',
  'playstation.com',
  'nintendo.com',
  'microsoft.com',
  'live.com',
  'rockstargames.com',
];

/** The press: what Steam lists from these sites is never a game's official news. */
export const AGG_DOMAINS = [
  'gamemag.ru',
  'pcgamer.com',
  'rockpapershotgun.com',
  'eurogamer.net',
  'vg247.com',
  'pcgamesn.com',
  'gamesradar.com',
  'shacknews.com',
  'kotaku.com',
  'massivelyop.com',
  'steamdb.info',
];
