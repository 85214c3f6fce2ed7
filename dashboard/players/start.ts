// Puts the trailer and music players together on the real page.
import { on } from '../core/events.ts';
import { exposeHooks } from '../core/hooks.ts';
import { isUserAway } from '../core/shell/focus.ts';
import { currentView } from '../core/shell/views.ts';
import { musicVol } from '../core/sound/volume.ts';
import { onRealInput } from '../core/ui/real-input.ts';
import { players } from './api.ts';
import { pageClock as clock } from './clock.ts';
import { nowPlaying } from './music/line.ts';
import { createMusic } from './music/music.ts';
import { musicSearchTerm } from './music/search.ts';
import { createVerdicts } from './music/verdicts.ts';
import { paintBox, updateWatchBtn, wireBox } from './trailer/box.ts';
import { openEmbed } from './trailer/embed.ts';
import { enrichNewGames, ensureLiveTrailer } from './trailer/lookup.ts';
import { createTrailerPlayer } from './trailer/player.ts';
import { healCachedYtTrailers, trailerSource, trailerSteamSettled, watchLink } from './trailer/sources.ts';
import { openStream } from './trailer/stream.ts';
import { createYtPlayer, loadYtApi } from './youtube.ts';

/**
 * One cache for both uses: the music remembers its songs in it, and the verdicts offered to the
 * rest of the page are read from it.
 */
const verdicts = createVerdicts(() => Date.now());

const music = createMusic({
  ...nowPlaying,
  clock,
  verdicts,
  loadYtApi,
  createYtPlayer,
  createAudio: () => new Audio(),
  // An arrow, so that the view is read at each call. Passing the value would fix it at what it was
  // on loading.
  view: () => currentView,
  isHidden: () => document.hidden,
  isUserAway,
});

/**
 * Must come after the music, whose `setDucking` it is given; through this the trailer can make the
 * music step back.
 */
const trailer = createTrailerPlayer({
  clock,
  open: { hls: openStream, yt: openEmbed },
  paint: paintBox,
  updateWatchBtn,
  view: () => currentView,
  // A hidden page turns the trailer's volume to 0 and does not stop it here. The player has to be
  // told to ask again, which `onVisibilityChange` does.
  volume: () => (document.hidden ? 0 : musicVol()),
  setDucking: music.setDucking,
});

/**
 * Both players take their volume again together, so neither is left at an old level when the user
 * goes away or comes back.
 */
function applyVolumes() {
  music.applyMusicVolume();
  trailer.applyTrailerVolume();
}

players.offer({
  scheduleTrailer: trailer.scheduleTrailer,
  loadTrailer: trailer.loadTrailer,
  stopTrailer: trailer.stopTrailer,
  ensureLiveTrailer,
  // Adds the page's clock, so callers pass only the games.
  enrichNewGames: games => enrichNewGames(games, clock),
  trailerSource,
  watchLink,
  trailerSteamSettled,
  healCachedYtTrailers,
  scheduleMusic: music.scheduleMusic,
  followHome: music.followHome,
  stopMusic: music.stopMusic,
  unlockAudio: music.unlockAudio,
  musicSearchTerm,
  musicAutoVerdict: verdicts.musicAutoVerdict,
  searchedPreview: music.searchedPreview,
  musicPausedForLibrary: music.musicPausedForLibrary,
  setMusicPausedForLibrary: music.setMusicPausedForLibrary,
  resumeMusicAfterHide: music.resumeMusicAfterHide,
  musicAutoHealth: verdicts.musicAutoHealth,
  applyVolumes,
});

function onVisibilityChange() {
  // The music stops and resumes with the page, whereas the trailer only has its volume applied
  // anew, in both directions.
  if (document.hidden) music.stopForHide();
  else music.resumeMusicAfterHide();
  trailer.applyTrailerVolume();
}

/**
 * Loading this module creates the players, but they hear no input and no page events until this is
 * called. The box is wired to the trailer made above.
 */
export function startPlayers() {
  wireBox(trailer);
  // Browsers hold back sound until the user has acted on the page, so a pointer or a key will do
  // to unlock it.
  for (const press of ['pointerdown', 'keydown'] as const) onRealInput(press, music.unlockAudio);
  document.addEventListener('visibilitychange', onVisibilityChange);
  on('userAway', applyVolumes);
  on('userBack', applyVolumes);
  on('userBack', music.wakeMusic);
  on('userBack', trailer.greet);
  on('screensaverChanged', music.followScreensaver);
  // Each player retries its own failures, as a lost network may have spoiled a song search and a
  // trailer independently.
  on('networkBack', music.retryFailedSearch);
  on('networkBack', trailer.retryFailed);
  exposeHooks({ __musicAutoHealth: verdicts.musicAutoHealth });
}
