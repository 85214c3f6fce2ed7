// Steam's image servers: covers, heroes, logos and headers of the made-up games.
import { artFile, gameByAppid } from '../../catalog.ts';
import { media, type Service } from '../answers.ts';
import { assetPath, isNewerGame } from '../steam-files.ts';

/** By what the file's name begins with. */
const KINDS: [start: string, kind: string, ending: string][] = [
  ['library_600x900', 'cover', 'jpg'],
  ['library_capsule', 'cover', 'jpg'],
  ['library_hero', 'hero', 'jpg'],
  ['logo', 'logo', 'png'],
  ['header', 'hero', 'jpg'],
  ['capsule', 'hero', 'jpg'],
  ['hero_capsule', 'cover', 'jpg'],
  ['page_bg', 'hero', 'jpg'],
  ['page.bg', 'hero', 'jpg'],
  ['ss_', 'hero', 'jpg'],
];

export const steamImages: Service = {
  hosts: ['steamstatic.com', 'akamaihd.net', 'media.steampowered.com'],
  cors: true,
  answer({ url }) {
    // Tests the whole address because the host matters here: only the clan server keeps pictures
    // under /images/ and a number.
    const [, clan] = /^https:\/\/clan\.akamai\.steamstatic\.com\/images\/(\d+)\//.exec(url.href) ?? [];
    if (clan) return media(artFile(`${gameByAppid(clan)?.key}-hero.jpg`));
    // Leading zeros are skipped, as the number has to look like a plain appid for gameByAppid.
    const [, promoted] = /\/spotlights\/0*(\d+)\//.exec(url.pathname) ?? [];
    if (promoted) return media(artFile(`${gameByAppid(promoted)?.key}-cover.jpg`));
    // Takes the appid and the last part of the path, whatever folders lie between:
    // /apps/9100070/abc/header.jpg gives 9100070 and header.jpg.
    const [, appid = '', file = ''] = /\/apps\/(\d+)\/(?:.*\/)?([^/]+)$/.exec(url.pathname) ?? [];
    // Answered before the game is looked up, as these pictures are shared: the file's own name is
    // enough, whichever appid the address has.
    const achievement = /^ach-[\w-]+\.jpg$/.exec(file);
    if (achievement) return media(artFile(file));
    const game = gameByAppid(appid);
    // A newer game's picture exists only under the path that assetPath gives; a reader that
    // guesses the address from the appid gets nothing.
    if (game && isNewerGame(game) && !url.pathname.endsWith(assetPath(game, file))) return null;
    // Only the start of the name counts, so capsule_616x353.jpg and capsule_231x87.jpg both show
    // the hero. A name that fits no entry leaves kind undefined and goes unanswered.
    const [, kind, ending] = KINDS.find(([start]) => file.startsWith(start)) ?? [];
    return game && kind && ending ? media(artFile(`${game.key}-${kind}.${ending}`), ending) : null;
  },
};
