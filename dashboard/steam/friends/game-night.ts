// Game night: tick who plays tonight, and see the games of the library that they all own.
import type { SteamFriend } from '../../../bridge/steam.ts';
import { storeAssetUrl } from '../../../common/steam-store.ts';
import { counted } from '../../../common/words.ts';
import { art } from '../../art/api.ts';
import { announce } from '../../core/events.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { steamIdOf } from '../../core/stores/trailers.ts';
import { buildChunked } from '../../core/ui/chunked.ts';
import { byId, el } from '../../core/ui/dom.ts';
import { friendDisplayName } from './extras.ts';
import { fetchFriendProfile } from './profiles.ts';
import { type GameNightResult, gameNightResult, titleOf } from './shared-games.ts';
import { state } from './state.ts';

const TICK_FRIENDS = 'Tick the friends who are playing tonight, then press Done picking.';

let gnSideOpen = false;
/** Counts the computations: only the latest one draws. */
let gnRun = 0;

function syncGnChrome() {
  byId('gn-toggle').classList.toggle('on', state.gnMode);
  byId('gn-toggle').ariaPressed = String(state.gnMode);
  byId('gn-strip').classList.toggle('hidden', !state.gnMode);
  byId('gn-side').classList.toggle('hidden', !(state.gnMode && gnSideOpen));
}

function gnPickSummary() {
  const { size } = state.gnSelected;
  byId('gn-note').textContent = size
    ? `${counted(size, 'friend')} picked. Tick more, or press Done picking to see the games you all own.`
    : TICK_FRIENDS;
}

function gameCell(game: LibraryGame) {
  // Newer games have no file under the plain address; the art resolver knows where theirs lies.
  const src = game.coverUrl || art.ask.steamCoverUrl(game) || storeAssetUrl(steamIdOf(game), 'library_600x900.jpg');
  const cover = el('img', { alt: '', loading: 'lazy', decoding: 'async', src });
  cover.addEventListener('error', () => cover.classList.add('hidden'));
  return el('figure', {}, el('span', {}, cover), el('figcaption', {}, titleOf(game)));
}

function drawResult({ summary, callout, note, games = [] }: GameNightResult) {
  const line = (className: string, text?: string) => (text ? [el('p', { className }, text)] : []);
  byId('gn-summary').textContent = summary;
  byId('gn-notes').replaceChildren(...line('gn-out', callout), ...line('gn-sum', note));
  byId('gn-grid').replaceChildren();
  buildChunked(byId('gn-grid'), games, gameCell);
}

async function computeGameNight() {
  const run = ++gnRun;
  const chosen = state.friendsData.filter(({ steamid }) => state.gnSelected.has(steamid));
  if (chosen.length === 0) return drawResult({ summary: TICK_FRIENDS });
  drawResult({ summary: 'Checking game lists…' });
  const picked = await Promise.all(
    chosen.map(async friend => ({ name: friendDisplayName(friend), profile: await fetchFriendProfile(friend) })),
  );
  if (run === gnRun) drawResult(gameNightResult(picked));
}

export function toggleGnFriend({ steamid }: SteamFriend) {
  if (!state.gnSelected.delete(steamid)) state.gnSelected.add(steamid);
  announce('friendsChanged');
  gnPickSummary();
  if (gnSideOpen) void computeGameNight();
}

function donePicking() {
  if (state.gnSelected.size === 0) {
    byId('gn-note').textContent = 'Tick at least one friend first, then press Done picking.';
    return;
  }
  gnSideOpen = true;
  syncGnChrome();
  void computeGameNight();
}

/** Either way it starts over: no picks, no results. */
function setGnMode(isOn: boolean) {
  state.gnMode = isOn;
  state.gnSelected.clear();
  gnSideOpen = false;
  gnRun += 1;
  syncGnChrome();
  gnPickSummary();
  announce('friendsChanged');
}

export const endGameNight = () => setGnMode(false);

export function startGameNight() {
  byId('gn-toggle').addEventListener('click', () => setGnMode(!state.gnMode));
  byId('gn-done').addEventListener('click', donePicking);
  for (const id of ['gn-end', 'gn-side-end']) byId(id).addEventListener('click', endGameNight);
}
