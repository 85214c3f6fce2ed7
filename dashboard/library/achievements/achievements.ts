// A game's achievements, in the hub panel and in the detail window.

import type { Achievement } from '../../../bridge/steam.ts';
import { clamp } from '../../../common/clamp.ts';
import { sleep } from '../../../common/sleep.ts';
import { on } from '../../core/events.ts';
import { ensureAudio, sndFocus } from '../../core/sound/sounds.ts';
import { gameByKey } from '../../core/stores/library.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { byId, el } from '../../core/ui/dom.ts';
import { icon } from '../../core/ui/icons.ts';
import { achIcon } from './icons.ts';
import { type AchievementList, achievementsUnderWay, knownAchievements, loadAchievements } from './load.ts';

const ACH_PER_PAGE = 24;
/** A game that is only passed on the way along the strip is not asked for: Steam shuts out whoever asks for all. */
const STAY_MS = 500;

type Section = 'hub' | 'dt';

interface Shown {
  /** The game's key; "" before the first. */
  key: string;
  appid: number;
  page: number;
  data: AchievementList | null;
}

const nothing = (): Shown => ({ key: '', appid: 0, page: 0, data: null });

const achState: Record<Section, Shown> = { hub: nothing(), dt: nothing() };

const part = (section: Section, name: string) => byId(`${section}-ach-${name}`);

const pagesOf = ({ data }: Shown) => Math.max(1, Math.ceil((data?.list.length ?? 0) / ACH_PER_PAGE));

const show = (element: HTMLElement, isShown: boolean) => element.classList.toggle('hidden', !isShown);

function say(section: Section, text: string) {
  const note = part(section, 'note');
  note.textContent = text;
  show(note, text !== '');
}

// ---- the list

function tileOf({ name, desc, icon: unlocked, gray, achieved }: Achievement, appid: number) {
  return el(
    'div',
    { className: `ach-tile ${achieved ? 'unlocked' : 'locked'}`, title: desc ? `${name}: ${desc}` : name },
    achIcon(achieved ? unlocked : gray || unlocked, appid),
    name,
  );
}

function paintPager(section: Section, page: number, pages: number) {
  show(part(section, 'pager'), pages > 1);
  const dots = Array.from({ length: pages }, (_, index) => el('i', { className: index === page ? 'on' : '' }));
  part(section, 'dots').replaceChildren(...dots);
  // An arrow without a page to go to keeps its place, so that the other one does not move away under the pointer.
  part(section, 'prev').style.visibility = page > 0 ? '' : 'hidden';
  part(section, 'next').style.visibility = page < pages - 1 ? '' : 'hidden';
}

function renderAchPage(section: Section) {
  const shown = achState[section];
  if (!shown.data) return;
  const { list } = shown.data;
  const pages = pagesOf(shown);
  shown.page = clamp(shown.page, 0, pages - 1);
  const first = shown.page * ACH_PER_PAGE;
  const tiles = list.slice(first, first + ACH_PER_PAGE).map(achievement => tileOf(achievement, shown.appid));
  part(section, 'grid').replaceChildren(...tiles);
  const range = `Showing ${first + 1}–${first + tiles.length} of ${list.length} achievements.`;
  say(section, pages > 1 ? range : '');
  paintPager(section, shown.page, pages);
}

function paintProgress(section: Section, { unlocked, total }: AchievementList) {
  part(section, 'count').textContent = `${unlocked} of ${total} unlocked`;
  part(section, 'bar').style.width = `${Math.round((100 * unlocked) / total)}%`;
  show(part(section, 'bar-wrap'), true);
}

/** Leaves only a line of text; "" while the answer is on its way. */
function showNote(section: Section, text: string) {
  part(section, 'count').textContent = '';
  part(section, 'bar').style.width = '0%';
  show(part(section, 'bar-wrap'), false);
  part(section, 'grid').replaceChildren();
  show(part(section, 'pager'), false);
  say(section, text);
}

export async function renderAchievements(section: Section, game: LibraryGame) {
  const appid = game.appid ?? 0;
  if (achState[section].key !== game.key) {
    achState[section] = { ...nothing(), key: game.key, appid };
    showNote(section, '');
  }
  // A copy for each question: an earlier one may be answered later, perhaps with a failure.
  const shown = { ...achState[section] };
  achState[section] = shown;
  if (!appid) return showNote(section, 'Achievements are only available for Steam games.');

  if (section === 'hub' && (await knownAchievements(appid)) === null) await sleep(STAY_MS);
  if (achState[section] !== shown) return;
  const answer = await loadAchievements(appid);
  if (achState[section] !== shown) return;
  if (typeof answer === 'string') return showNote(section, answer);
  if (answer.total === 0) return showNote(section, 'No achievements for this game.');
  shown.data = answer;
  paintProgress(section, answer);
  renderAchPage(section);
}

// ---- the section

function turnPage(section: Section, by: -1 | 1) {
  ensureAudio();
  achState[section].page += by;
  renderAchPage(section);
  sndFocus();
  // The arrow of the last page has just vanished under the keyboard.
  const hidden = part(section, by < 0 ? 'prev' : 'next');
  if (document.activeElement === hidden && hidden.style.visibility) part(section, by < 0 ? 'next' : 'prev').focus();
}

function buildSection(section: Section) {
  const named = (name: string) => ({ id: `${section}-ach-${name}` });
  const arrow = (name: 'prev' | 'next', label: string, sign: string) =>
    el(
      'button',
      {
        ...named(name),
        className: 'ach-page-btn round-btn glass',
        'aria-label': label,
        onclick: () => turnPage(section, name === 'prev' ? -1 : 1),
      },
      sign,
    );
  const place = byId(`${section}-ach`);
  place.classList.remove('hidden');
  place.replaceChildren(
    el(
      'div',
      { className: 'zone-head' },
      icon('trophy'),
      el('h3', named('h'), 'Achievements'),
      el('span', { ...named('count'), className: 'count' }),
      el(
        'div',
        { ...named('pager'), className: 'ach-pager hidden' },
        arrow('prev', 'Previous achievements page', '‹'),
        el('span', { ...named('dots'), className: 'ach-dots', 'aria-hidden': 'true' }),
        arrow('next', 'Next achievements page', '›'),
      ),
    ),
    el(
      'div',
      { ...named('bar-wrap'), className: 'ach-bar-wrap hidden' },
      el('div', { ...named('bar'), className: 'ach-bar' }),
    ),
    el('div', { ...named('grid'), className: 'ach-grid' }),
    el('p', { ...named('note'), className: 'ach-note hidden' }),
  );
}

/** What shows now may be the advice to sign in, or that nothing could be loaded: both arrive after Home's first paint. */
function askAgain() {
  for (const section of ['hub', 'dt'] as const) {
    const game = gameByKey(achState[section].key);
    if (game) void renderAchievements(section, game);
  }
}

function startOver() {
  const shown = (['hub', 'dt'] as const).map(section => ({ section, game: gameByKey(achState[section].key) }));
  for (const { section, game } of shown) {
    achState[section] = nothing();
    if (game) void renderAchievements(section, game);
  }
}

export function startAchievements() {
  buildSection('hub');
  buildSection('dt');
  on('steamSignedIn', askAgain);
  on('networkBack', () => {
    // What was asked for without a network may hang for long.
    achievementsUnderWay.clear();
    askAgain();
  });
  on('steamAccountLeft', startOver);
}
