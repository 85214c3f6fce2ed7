// The screensaver: the hero art of one random game after another, over the page, which stays as the user left it.
import { anyOf } from '../../../common/random.ts';
import { MINUTE_MS } from '../../../common/units.ts';
import { art } from '../../art/api.ts';
import { diagUrlHost, playbackDiag } from '../../core/diag.ts';
import { announce } from '../../core/events.ts';
import { createDrift } from '../../core/motion/drift.ts';
import { GAMES } from '../../core/stores/library.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { settings } from '../../core/stores/settings.ts';
import { byId } from '../../core/ui/dom.ts';
import { home } from '../../home/api.ts';
import { ssStartFlakes } from './flakes.ts';

const SS_ROTATE_MS = 12_000;
/** How long it leaves the pictures alone after none of them would load, as without a network. */
const REST_MS = 5 * MINUTE_MS;

/** Exists while the screensaver is up; everything that runs only then ends with it. */
let showing: AbortController | null = null;
/** Kept from one showing to the next, like its picture. */
let ssCurrent: LibraryGame | null = null;
/** Raised by every show and by all activity: a picture that loads late is dropped. */
let generation = 0;
/** The first picture is being loaded. */
let isStarting = false;
let restsUntil = 0;
let ssNoArtLogged = false;

const log = (message: string) => playbackDiag('screensaver', message);
const startDrift = createDrift('ssDrift', 'ss-drift-keyframes');

export const ssIsUp = () => showing !== null;

// ---- which game

const heroOf = (game: LibraryGame) => art.ask.homeArtUrl(game, 'hero') ?? '';

const ssEligible = () => GAMES.filter(heroOf);

/** Any game but the avoided one, unless that is the only one. */
function ssPick(games: LibraryGame[], avoidKey?: string): LibraryGame | undefined {
  const others = games.length > 1 ? games.filter(game => game.key !== avoidKey) : games;
  return anyOf(others);
}

export const ssHealth = () =>
  showing ? `on, showing ${ssCurrent?.title || 'a game'}` : `off; ${ssEligible().length} games can show`;

// ---- pictures

/** Decoded before it shows, so that the crossfade does not stall on it. */
async function canShow(url: string): Promise<boolean> {
  const image = new Image();
  image.src = url;
  await image.decode().catch(() => {});
  return image.naturalWidth > 0;
}

function ssSwapTo(game: LibraryGame, url: string) {
  const [first, second] = [byId('ssA'), byId('ssB')];
  const [shown, next] = first.classList.contains('on') ? [first, second] : [second, first];
  const image = next.firstElementChild as HTMLImageElement;
  if (image.getAttribute('src') !== url) image.src = url;
  startDrift([first, second]);
  next.classList.add('on');
  shown.classList.remove('on');
  ssCurrent = game;
}

/** Goes on to other games while pictures fail, as many times as there are games. Answers nothing when it came too late. */
async function ssShow(games: LibraryGame[], avoidKey?: string): Promise<'shown' | 'none loads' | undefined> {
  const mine = ++generation;
  let game = ssPick(games, avoidKey);
  for (let attemptsLeft = games.length; game && attemptsLeft >= 0; attemptsLeft--) {
    const url = heroOf(game);
    const isLoaded = url !== '' && (await canShow(url));
    if (mine !== generation) return;
    if (isLoaded) {
      ssSwapTo(game, url);
      return 'shown';
    }
    if (url) log(`could not load the hero art for ${game.title} (${diagUrlHost(url) || 'a local image'}); skipped it`);
    game = ssPick(games, game.key);
  }
  return 'none loads';
}

function ssRotateTick() {
  if (document.hidden) return;
  const games = ssEligible();
  if (games.length > 1) void ssShow(games, ssCurrent?.key);
}

// ---- up and off

/** Keys that go to a shop page or an embedded player never reach this page, and could not wake it. */
function takeKeysFromFrame(layer: HTMLElement, signal: AbortSignal) {
  const focused = document.activeElement;
  if (!(focused instanceof HTMLElement) || !focused.matches('iframe, webview')) return;
  layer.focus({ preventScroll: true });
  signal.addEventListener('abort', () => focused.focus({ preventScroll: true }));
}

function showLayer(isUp: boolean) {
  const layer = byId('screensaver');
  layer.className = isUp ? 'on' : 'bye';
  layer.setAttribute('aria-hidden', String(!isUp));
}

function raise() {
  showing = new AbortController();
  const { signal } = showing;
  showLayer(true);
  takeKeysFromFrame(byId('screensaver'), signal);
  ssStartFlakes(signal);
  const rotation = setInterval(ssRotateTick, SS_ROTATE_MS);
  signal.addEventListener('abort', () => clearInterval(rotation));
  announce('screensaverChanged', true);
}

/** It comes up with its first picture, never black. */
export async function ssEngage(idleMinutes: number) {
  if (showing || isStarting || !settings.screensaver || Date.now() < restsUntil) return;
  const games = ssEligible();
  if (!games.length) {
    const reason = `no games with resolved hero art yet (${GAMES.length} games in the library)`;
    if (!ssNoArtLogged) log(`screensaver could not start: ${reason}`);
    ssNoArtLogged = true;
    return;
  }
  ssNoArtLogged = false;
  isStarting = true;
  const found = await ssShow(games);
  if (!found) return;
  isStarting = false;
  if (document.hidden) return;
  if (found === 'none loads' && !ssCurrent) {
    restsUntil = Date.now() + REST_MS;
    return log('screensaver could not start: none of its pictures could be loaded');
  }
  raise();
  log(`screensaver on after ${idleMinutes} minutes idle (${games.length} games can show)`);
}

/** Also gives up a start whose first picture is still loading. */
export function ssDismiss() {
  generation += 1;
  isStarting = false;
  if (!showing) return;
  showing.abort();
  showing = null;
  showLayer(false);
  announce('screensaverChanged', false);
  home.ask.pollRunning();
  log(ssCurrent?.title ? `screensaver off (was showing ${ssCurrent.title})` : 'screensaver off');
}
