// Every collection as a card: its first games, fanned out like a hand.

import { counted } from '../../../common/words.ts';
import { art } from '../../art/api.ts';
import { attachTilt } from '../../core/motion/tilt.ts';
import { collectionById, collections, moveCollectionTo } from '../../core/stores/collections.ts';
import { gamesByKey } from '../../core/stores/library.ts';
import type { GameCollection, LibraryGame } from '../../core/stores/model.ts';
import { el } from '../../core/ui/dom.ts';
import { indexBeside, justDragged, type Side } from '../../core/ui/reordering.ts';
import { toast } from '../../core/ui/toast.ts';
import { library } from '../api.ts';
import { paintLibraryCover } from '../cover.ts';
import { draw, presentGames, state } from './state.ts';

const FANNED = 3;

/**
 * Opens the shelf of one collection, unless the click is what a drag left behind.
 */
function open(id: string) {
  if (justDragged()) return;
  state.activeCollFilter = id;
  // Set before the render, because the shelf reads it while it is being built to decide whether to
  // play its entrance.
  state.collJustOpened = true;
  library.ask.renderCollections();
  // The card is gone: the keyboard goes on at the way back, and the eye at the shelf's head.
  document.querySelector<HTMLElement>('.coll-back')?.focus();
}

function fanCard(game: LibraryGame) {
  const card = el('span', { className: 'fan-card' });
  paintLibraryCover(card, game);
  return card;
}

function collectionCard({ id, name }: GameCollection, games: LibraryGame[]) {
  // A collection with fewer games gives a smaller fan, and an empty one shows a single ✦ card
  // instead.
  const fan = games.slice(0, FANNED).map(fanCard);
  const card = el(
    'button',
    {
      className: 'coll-group glass',
      draggable: true,
      'data-coll': id,
      'aria-description': 'Open collection',
      'aria-keyshortcuts': 'Control+ArrowLeft Control+ArrowRight',
      onclick: () => open(id),
    },
    el(
      'span',
      { className: 'fan', 'aria-hidden': 'true' },
      ...(fan.length ? fan : [el('span', { className: 'fan-card none' }, '✦')]),
    ),
    el('b', {}, name),
    el('small', {}, counted(games.length, 'game')),
  );
  attachTilt(card, card, undefined, { noTrans: true });
  return card;
}

export function renderCollGroups(area: HTMLElement) {
  // Built once and handed to each collection, so the library is not indexed again for every card.
  const byKey = gamesByKey();
  const cards = collections.map(collection => ({ collection, games: presentGames(collection, byKey) }));
  // Holds what the cards show, for `draw` to go by: id, name and count, then key, title and icon
  // candidates of the fanned games. Five games give three plain values and three such lists, while
  // a change to the fourth game's title alters nothing here. Whatever a card newly shows must be
  // added here too.
  const facts = cards.map(({ collection: { id, name }, games }) => [
    id,
    name,
    games.length,
    ...games.slice(0, FANNED).map(game => [game.key, game.title, art.ask.iconCandidates(game)]),
  ]);
  const build = () => cards.map(({ collection, games }) => collectionCard(collection, games));
  draw(area, facts, () => (cards.length ? [el('div', { className: 'coll-groups' }, ...build())] : []));
}

/**
 * Puts one card before ("left") or after ("right") another. It ends without a toast when either
 * collection is gone or the store reports no move.
 */
export function moveBeside(movedId: string, targetId: string, side: Side) {
  const [moved, target] = [collectionById(movedId), collectionById(targetId)];
  if (!moved || !target || !moveCollectionTo(moved, indexBeside(collections, moved, target, side))) return;
  toast(`Moved “${moved.name}” ${side === 'left' ? 'before' : 'after'} “${target.name}”.`);
}
