// The selected game's wide art behind Home. A picture is loaded and decoded out of sight first;
// then two layers cross-fade. Only the newest request may paint.
import { sleep } from '../../../common/sleep.ts';
import { art } from '../../art/api.ts';
import { diagUrlHost, playbackDiag } from '../../core/diag.ts';
import { moveInFront } from '../../core/motion/ambient.ts';
import { createDrift } from '../../core/motion/drift.ts';
import { perfTierInfo } from '../../core/motion/tier.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { byId } from '../../core/ui/dom.ts';
import { state } from '../state.ts';
import { accentFor, sampleHeroAccent, showAccent, WHEN_AT_REST_MS } from './accent.ts';

const startDrift = createDrift('heroDrift', 'bg-drift-keyframes');

/** How long one picture may take to load or fail. */
const PROBE_TIMEOUT_MS = 12_000;

/** As the style sheet fades them. */
const CROSSFADE_MS = 900;

/** Counts the requests. One that is no longer the newest is dropped wherever it is. */
let generation = 0;

/** The game and addresses that are being tried now; "" for none. */
let bgProbeSig = '';

/** What the layer in front shows; an empty address is the game's gradient. */
let shown: { key: string; url: string } | null = null;

const isShown = (game: LibraryGame, url: string) => shown?.key === game.key && shown.url === url;

const hostOf = (url: string) => diagUrlHost(url) || 'a local image';

// ---- painting

/** The picture and the gradient of a layer. */
const partsOf = (layer: HTMLElement) => ({
  picture: layer.querySelector('img') as HTMLImageElement,
  gradient: layer.querySelector('.bg-gradient') as HTMLElement,
});

function fillLayer(layer: HTMLElement, game: LibraryGame, url: string) {
  const { picture, gradient } = partsOf(layer);
  picture.classList.toggle('hidden', !url);
  gradient.classList.toggle('hidden', Boolean(url));
  if (!url) gradient.className = `bg-gradient ${game.grad || 'grad-epic'}`;
  else if (picture.getAttribute('src') !== url) picture.src = url;
}

function paintBackground(game: LibraryGame, url: string) {
  if (isShown(game, url)) return;
  const layers = [byId('bgA'), byId('bgB')] as const;
  const incoming = layers[0].classList.contains('on') ? layers[1] : layers[0];
  if (url) void sampleHeroAccent(game, url);
  fillLayer(incoming, game, url);
  shown = { key: game.key, url };
  if (url) startDrift(layers);
  moveInFront(CROSSFADE_MS);
  for (const layer of layers) layer.classList.toggle('on', layer === incoming);
  playbackDiag('hub', `backdrop: ${game.title} hero ${url ? `from ${hostOf(url)}` : 'none (gradient)'}`);
}

// ---- trying a picture

/** Answers once the picture can be shown without a wait, or how it failed. */
function probe(url: string): Promise<'ready' | 'failed' | 'timed out'> {
  const picture = new Image();
  return new Promise(resolve => {
    const waiting = setTimeout(resolve, PROBE_TIMEOUT_MS, 'timed out');
    picture.onerror = () => resolve('failed');
    picture.onload = () => {
      clearTimeout(waiting);
      const show = () => resolve('ready');
      picture.decode().then(show, show);
    };
    picture.src = url;
  });
}

async function walk(game: LibraryGame, addresses: string[], mine: number) {
  if (shown && perfTierInfo()?.software) await sleep(WHEN_AT_REST_MS);
  if (mine !== generation) return;
  for (const url of addresses) {
    const outcome = await probe(url);
    if (mine !== generation) return;
    if (outcome === 'ready') return finish(game, url);
    if (outcome === 'failed') art.ask.noteArtSuspect(game, 'hero', url);
    else playbackDiag('hub', `backdrop: hero probe timed out for ${game.title} (${hostOf(url)})`);
  }
  finish(game, '');
}

function finish(game: LibraryGame, url: string) {
  bgProbeSig = '';
  paintBackground(game, url);
}

const heroAddresses = (game: LibraryGame) => art.ask.homeHeroCandidates(game) ?? [];

/** A repeat for the picture that shows, or is on its way, changes nothing. */
export function setBackground(game: LibraryGame) {
  showAccent(accentFor(game));
  const addresses = heroAddresses(game);
  const signature = [game.key, ...addresses].join('|');
  if (!isShown(game, addresses[0] ?? '') && bgProbeSig === signature) return;

  generation += 1;
  bgProbeSig = '';
  if (isShown(game, addresses[0] ?? '')) return;
  bgProbeSig = signature;
  void walk(game, addresses, generation);
}

// ---- the neighbours

const preloadedHeroes = new Set<string>();

/** Asks ahead for what the next step along the strip will show. */
export function preloadAdjacentHeroes() {
  for (const game of [state.visible[state.sel - 1], state.visible[state.sel + 1]]) {
    const url = game && heroAddresses(game)[0];
    if (!url || preloadedHeroes.has(url)) continue;
    preloadedHeroes.add(url);
    const picture = new Image();
    picture.src = url;
    picture.decode().catch(() => {});
  }
}
