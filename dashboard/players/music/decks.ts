// Two audio players that repeat a preview clip for ever: each repeat fades in on one while the other fades out.
import { attempt } from '../../../common/attempt.ts';
import { clamp } from '../../../common/clamp.ts';
import { type Clock, every } from '../clock.ts';
import { createGuard } from '../guard.ts';
import { FADE_IN_MS, FADE_LOOP_MS, FADE_SWITCH_MS, makeFader } from './fader.ts';

const CROSSFADE_POLL_MS = 200;
const CROSSFADE_LEAD_SECONDS = (FADE_LOOP_MS + 50) / 1000;
const WATCHDOG_MS = 2000;

export type DeckAudio = Pick<
  HTMLAudioElement,
  'src' | 'loop' | 'preload' | 'volume' | 'currentTime' | 'duration' | 'paused' | 'ended' | 'error' | 'play' | 'pause'
> & { addEventListener(event: 'error' | 'ended', listener: () => void): void };

interface DeckParts {
  clock: Clock;
  createAudio(): DeckAudio;
  /** The gain of a deck that has faded in. */
  musicTargetVol(): number;
}

export type Decks = ReturnType<typeof createDecks>;

export function createDecks({ clock, createAudio, musicTargetVol }: DeckParts) {
  const watchers = createGuard();
  /** Set while a clip is meant to play. */
  let onError: ((hasPlayed: boolean) => void) | null = null;

  function createDeck() {
    const audio = Object.assign(createAudio(), { preload: 'auto', loop: true, volume: 0 });
    const fader = makeFader(clock, share => {
      audio.volume = clamp(share * musicTargetVol(), 0, 1);
    });
    audio.addEventListener('error', () => audio === activeDeck.audio && onError?.(audio.currentTime > 0));
    audio.addEventListener('ended', () => audio === activeDeck.audio && onError && revive());
    return { audio, fader };
  }

  type Deck = ReturnType<typeof createDeck>;
  let activeDeck: Deck = createDeck();
  let otherDeck: Deck = createDeck();

  /** A refusal is no failure of the clip: the watchdog asks again. */
  const requestPlay = ({ audio }: Deck) => void audio.play().catch(() => {});

  const fadeDeckOut = ({ audio, fader }: Deck, ms: number) => fader.toLevel(0, ms, () => audio.pause());

  function fadeDeckIn(deck: Deck, address: string, ms: number) {
    const { audio, fader } = deck;
    // After an error only a new load makes it try, and report, again.
    if (audio.src !== address || audio.error) audio.src = address;
    attempt(() => Object.assign(audio, { currentTime: 0 }));
    fader.snap(0);
    requestPlay(deck);
    fader.toLevel(1, ms);
  }

  function crossfadeNearEnd() {
    const { duration, currentTime, paused, src } = activeDeck.audio;
    const remaining = duration - currentTime;
    if (paused || !(remaining > 0 && remaining <= CROSSFADE_LEAD_SECONDS)) return;
    [activeDeck, otherDeck] = [otherDeck, activeDeck];
    fadeDeckIn(activeDeck, src, FADE_LOOP_MS);
    fadeDeckOut(otherDeck, FADE_LOOP_MS);
  }

  function revive() {
    const { audio, fader } = activeDeck;
    if (audio.error || !(audio.paused || audio.ended)) return;
    if (audio.ended) audio.currentTime = 0;
    fader.snap(1);
    requestPlay(activeDeck);
  }

  /** `failed` is called for each media error of the clip. */
  function play(address: string, failed: (hasPlayed: boolean) => void) {
    const signal = watchers.raise();
    onError = failed;
    fadeDeckOut(otherDeck, FADE_SWITCH_MS);
    fadeDeckIn(activeDeck, address, FADE_IN_MS);
    every(clock, CROSSFADE_POLL_MS, crossfadeNearEnd, signal);
    every(clock, WATCHDOG_MS, revive, signal);
  }

  function reload() {
    const { src } = activeDeck.audio;
    activeDeck.audio.src = src;
    requestPlay(activeDeck);
  }

  function silenceDecks(ms: number) {
    watchers.raise();
    onError = null;
    for (const deck of [activeDeck, otherDeck]) fadeDeckOut(deck, ms);
  }

  function render() {
    for (const { fader } of [activeDeck, otherDeck]) fader.render();
  }

  return { play, reload, silenceDecks, render };
}
