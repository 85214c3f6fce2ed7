// The sounds that answer what the user does, in the voice chosen in Settings.
import { exposeHooks } from '../hooks.ts';
import { settings } from '../stores/settings.ts';
import { ensureAudio } from './synth.ts';
import { type SoundAction, UI_SOUND_VOICES } from './voices.ts';

export { ensureAudio };

/** In picker order. */
export const UI_SOUND_LIST = [
  { id: 'droplet', name: 'Aurora Droplet' },
  { id: 'glass', name: 'Glass Chime' },
  { id: 'whoosh', name: 'Soft Whoosh' },
  { id: 'card', name: 'Card Flick' },
  { id: 'pop', name: 'Soft Pop' },
  { id: 'bubble', name: 'Bubble' },
  { id: 'coin', name: 'Coin' },
  { id: 'paw', name: 'Paw Tap' },
  { id: 'twinkle', name: 'Star Twinkle' },
  { id: 'none', name: 'No sound' },
];

let sndLastPlay: { pack: string; action: SoundAction } | null = null;

/** The chosen voice, or "none". */
export const uiSoundPack = () =>
  UI_SOUND_LIST.some(voice => voice.id === settings.uiSound) ? settings.uiSound : 'coin';

export function sndPlay(action: SoundAction) {
  const pack = uiSoundPack();
  if (pack === 'none' || !ensureAudio()) return;
  sndLastPlay = { pack, action };
  for (const part of UI_SOUND_VOICES[pack]?.[action] ?? []) part();
}

export const sndMove = () => sndPlay('move');
/** Confirms and opens. */
export const sndFocus = () => sndPlay('focus');
export const sndLaunch = () => sndPlay('launch');
export const sndBack = () => sndPlay('back');

/** Every press wakes the audio output, whatever it lands on. */
export function startSounds() {
  addEventListener('pointerdown', ensureAudio, { passive: true });
  addEventListener('keydown', ensureAudio);
  exposeHooks({
    __snd: {
      list: () => UI_SOUND_LIST.map(voice => ({ ...voice })),
      pack: uiSoundPack,
      last: () => sndLastPlay,
      play: (action: SoundAction = 'focus') => sndPlay(action),
    },
  });
}
