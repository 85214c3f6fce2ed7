// A walk through every view, window, menu and Settings tab of the whole hub.
import type { Page } from 'puppeteer-core';
import { PRETEND_LOGIN, pretendSteam } from '../platform/standin/internet/services/steam-people/state.ts';
import { madeUpLibrary } from '../platform/standin/library.ts';
import { furnish } from '../platform/standin/pc/furnished.ts';
import type { HubOptions } from './hub.ts';

/** A control to press, or something else to do. */
type Step = string | ((page: Page) => Promise<unknown>);

/** Each stop goes on from the one before, and is reached when `shows` is seen. */
export type Stop = [name: string, steps: Step[], shows: string];

const quest = (t: string, n = '', w = false) => ({ t, n, w });

/** The made-up library, with something in every view. */
export const livedInLibrary = () => ({
  ...madeUpLibrary(),
  'zolvarin-dailies-custom-v1': [
    { game: 'Corsa Velmora', quests: [quest('Coast road', 'Under four minutes'), quest('League race', '', true)] },
    { game: 'Mossgiant', reset: 'Resets at dawn', quests: [quest('Water the old one'), quest('Leave a lantern')] },
    { game: 'Tabletop Fridays', quests: [quest('Bring the snacks', '', true)] },
  ],
});

/** The `prepare` of a hub that is toured. */
export const prepareTour: HubOptions['prepare'] = ({ pc }, internet) => {
  furnish(pc);
  // The QR code is only looked at: no phone may approve it meanwhile.
  internet.remembered(pretendSteam).phoneApprovesAfterMs = 3_600_000;
};

const back: Step = page => page.keyboard.press('Escape');

const typing =
  (field: string, text: string): Step =>
  page =>
    page.type(field, text);

/** For the windows that only an event from outside opens. */
const showing =
  (id: string): Step =>
  page =>
    page.$eval(id, dialog => dialog.classList.add('open'));

/** The page's clock runs an hour ahead until the screensaver is up. */
const leavingAlone: Step = async page => {
  await page.evaluate('globalThis.trueNow = Date.now; Date.now = () => trueNow() + 3_600_000');
  await page.waitForSelector('#screensaver.on').finally(() => page.evaluate('Date.now = trueNow'));
};

const SIGNED_OUT = 'body:has(#steam-profile-row.hidden)';

const tab = (name: string) => `[data-set-tab="${name}"]`;
const settingsTab = (name: string): Stop => [`settings-${name}`, [tab(name)], `[data-set-card="${name}"]`];
const wizardStep = (step: number): Stop => [`wizard-${step}`, ['#wiz-next'], `#wiz-step-${step}`];
const { accountName, password, guardCode } = PRETEND_LOGIN;

/** It begins and ends on Home, signed out, so it can be walked again and again. Only Steam's hours stay behind. */
export const TOUR: Stop[] = [
  ['home', ['#tab-home'], '#news-row .news-card .pic'],
  ['settings-app', ['#btn-settings', tab('app')], '[data-set-card="app"]'],
  ...['appearance', 'profile', 'sound', 'controller', 'experimental', 'about', 'feedback', 'roadmap'].map(settingsTab),
  ['settings-import', [tab('import'), '#btn-import-scan'], '#import-results .imp-row'],
  ['add-by-hand', ['#btn-import-add-manual'], '#manual-choice-modal.open'],
  ['release-notes', [back, tab('about'), '#btn-about-notes'], '#notes-body > *'],
  ['settings-steam', [back, tab('steam')], '#btn-steam-session'],
  ['sign-in-qr', ['#btn-steam-session', '#sl-tab-qr'], '#sl-qr-img[src]'],
  ['sign-in', ['#sl-tab-cred'], '#sl-user'],
  ['sign-in-code', [typing('#sl-user', accountName), typing('#sl-pass', `${password}\n`)], '#sl-code'],
  ['signed-in', [typing('#sl-code', `${guardCode}\n`)], 'body:not(:has(#steam-login-modal.open))'],
  ['friends', ['#set-close', '#btn-friends', '#ftab-friends'], '.friend-row'],
  ['friend-menu', ['.f-dots'], '#friend-menu'],
  ['friend-card', [back, '.friend-row'], '#friend-card'],
  ['game-night', ['#fc-close', '#gn-toggle', '.friend-row'], '#gn-strip'],
  ['game-night-picks', ['#gn-done'], '#gn-summary'],
  ['requests', ['#gn-side-end', '#ftab-requests'], '.request-row'],
  ['shop-menu', ['#friends-close', '#btn-shop'], '#shop-menu'],
  ['shop', ['[data-shop="steam"]'], '#shop-webview'],
  ['deals', ['#btn-shop', '#shop-deals-btn'], '.deal-row'],
  ['launcher-menu', ['#btn-launchers'], '#launcher-menu'],
  ['whats-new', [back, '#tab-whatsnew'], '.wn-card .text'],
  ['article', ['.wn-card:has(.text)'], '#news-modal.open'],
  ['collections', [back, '#tab-collections', '#btn-new-collection'], '#lib-coll-new'],
  ['shelf', ['#lib-coll-cancel', '.coll-group', '.coll-settings-btn'], '.coll-menu'],
  ['library', ['.coll-settings-btn', '#coll-chips button', '#tab-library'], '#lib-grid .lib-tile'],
  ['library-sort', ['#lib-sort + * .dd-btn'], '.dd-menu'],
  ['add-game', [back, '#btn-add-game'], '#addgame-modal.open'],
  ['detail', ['#ag-close', '#lib-grid .lib-tile'], '#dt-ach .ach-tile'],
  ['customize', ['#dt-customize'], '#editor-modal.open'],
  ['apps', ['#ed-close', '#dt-close', '#tab-apps'], '.app-tile'],
  ['app-editor', ['#btn-add-app'], '#app-modal.open'],
  ['quests', ['#app-ed-close', '#tab-dailies', '.dq-tick'], '.daily-game'],
  ['quests-edit', ['.dq-tick', '#dailies-add-game'], '.dailies-new'],
  ['search', ['#dailies-edit', '#tab-home', '#btn-search'], '#overlay.open'],
  ['dice', [back, '#btn-dice-home'], '#dice-play'],
  ['no-wiki', ['#dice-close', showing('#wiki-modal')], '#wiki-modal-ok'],
  ['update', ['#wiki-modal-ok', showing('#update-modal')], '#btn-update-now'],
  ['home-signed-in', ['#btn-update-later'], '#hub-ach .ach-tile'],
  ['screensaver', [leavingAlone], '#screensaver.on .ss-art.on'],
  ['signed-out', [back, '#btn-settings', tab('steam'), '#btn-steam-session', '#set-close'], SIGNED_OUT],
];

/** The walk of a newcomer, whose hub is empty. */
export const FIRST_TOUR: Stop[] = [
  ['wizard-0', [], '#wiz-step-0'],
  ...[4, 5, 6, 7, 8].map(wizardStep),
  ['empty-home', ['#wiz-close'], '#empty-strip'],
  ['empty-whats-new', ['#tab-whatsnew'], '#wn-empty'],
  ['empty-collections', ['#tab-collections'], '#coll-empty'],
  ['empty-library', ['#tab-library'], '#lib-empty'],
  ['empty-apps', ['#tab-apps'], '#view-apps'],
  ['empty-quests', ['#tab-dailies'], '#dailies-empty'],
];

/** Asks without handles: one that is kept holds its element in the page's memory. */
const untilTrue = async (page: Page, condition: (selector: string) => boolean, selector: string) =>
  (await page.waitForFunction(condition, { polling: 50 }, selector)).dispose();

function pressIfThere(selector: string) {
  const control = document.querySelector<HTMLElement>(selector);
  control?.click();
  return control !== null;
}

const isSeen = (selector: string) =>
  [...document.querySelectorAll(selector)].some(part => part.checkVisibility({ visibilityProperty: true }));

export async function goTo(page: Page, [name, steps, shows]: Stop) {
  try {
    for (const step of steps) await (typeof step === 'string' ? untilTrue(page, pressIfThere, step) : step(page));
    await untilTrue(page, isSeen, shows);
  } catch (cause) {
    throw new Error(`The stop "${name}" was not reached.`, { cause });
  }
}
