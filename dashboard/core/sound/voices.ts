// The voices of the UI sounds. All belong to one loudness family, so switching voices never jumps in level.
import { droplet, glass, type NoiseOptions, type ToneOptions, uiNoise, uiTone } from './synth.ts';

export type SoundAction = 'move' | 'focus' | 'launch' | 'back';

/**
 * A deferred call: the clock, the volume and the sound switch are read when `sndPlay` runs the
 * part, not when the table below is built.
 */
type Part = () => void;

// Pitch in Hz, length in seconds, base gain; then the delay or further options.
const drop =
  (freq: number, dur: number, gain: number, when = 0): Part =>
  () =>
    droplet(freq, dur, gain, when);
const chime =
  (freq: number, dur: number, gain: number, when = 0): Part =>
  () =>
    glass(freq, dur, gain, when);
/**
 * `more` is spread last, so a length or gain in it would win over the positional one. What it
 * leaves out falls to the defaults of `uiTone`: without `f1` the pitch holds still, without `lp`
 * there is no filter, and the attack is 0.01 s.
 */
const tone =
  (f0: number, dur: number, gain: number, more: ToneOptions = {}): Part =>
  () =>
    uiTone({ f0, dur, gain, ...more });
/**
 * Both frequencies are centres of the band filter, which sweeps from `f0` to `f1` over the length
 * of the part. The default attack of 0.03 s would take half of a 0.06 s flick, which is why the
 * card voice sets 0.005.
 */
const noise =
  (f0: number, f1: number, dur: number, gain: number, more: NoiseOptions): Part =>
  () =>
    uiNoise({ f0, f1, dur, gain, ...more });

/**
 * Equal-tempered notes with A4 at 440 Hz, so an octave doubles the number: A5 is 880, A6 is 1760.
 */
const E5 = 659.25;
const FS5 = 739.99;
const A5 = 880;
const B5 = 987.77;
const D6 = 1174.66;
const E6 = 1318.51;
const G6 = 1567.98;
const A6 = 1760;
const C7 = 2093;
const E7 = 2637.02;

/**
 * The keys must match the ids of `UI_SOUND_LIST` apart from "none". The type accepts any string,
 * so a missing voice compiles and just stays silent; the sounds test compares the two lists. All
 * parts of an action are scheduled in one go and only their delays space them: coin's launch
 * starts notes at 0, 0.06 and 0.13 s, and the last fades out at 0.33 s. An attack must stay
 * shorter than its part, whose fall to silence is timed for the end. At low volume the parts with
 * the smallest gain drop out first.
 */
export const UI_SOUND_VOICES: Record<string, Record<SoundAction, Part[]>> = {
  droplet: {
    move: [drop(E6, 0.16, 0.11)],
    focus: [drop(A5, 0.3, 0.17), drop(E6, 0.38, 0.14, 0.07)],
    launch: [drop(E5, 0.3, 0.16), drop(A5, 0.34, 0.16, 0.08), drop(E6, 0.5, 0.17, 0.16)],
    back: [drop(E6, 0.26, 0.13), drop(A5, 0.4, 0.14, 0.07)],
  },
  glass: {
    move: [chime(D6, 0.06, 0.15)],
    focus: [chime(A5, 0.1, 0.2), chime(E6, 0.14, 0.18, 0.055)],
    launch: [chime(E5, 0.1, 0.2), chime(A5, 0.12, 0.2, 0.06), chime(E6, 0.2, 0.22, 0.12)],
    back: [chime(B5, 0.09, 0.18), chime(FS5, 0.13, 0.16, 0.05)],
  },
  whoosh: {
    move: [noise(500, 1500, 0.13, 0.075, { q: 1.4 })],
    focus: [noise(420, 1900, 0.2, 0.1, { q: 1.3 })],
    launch: [noise(350, 2400, 0.3, 0.11, { q: 1.2 }), tone(880, 0.22, 0.05, { f1: 1320, when: 0.1, lp: 2400 })],
    back: [noise(1800, 420, 0.18, 0.09, { q: 1.3 })],
  },
  card: {
    move: [noise(2600, 1400, 0.06, 0.09, { q: 0.9, atk: 0.005 })],
    focus: [
      noise(3000, 1200, 0.09, 0.11, { q: 0.9, atk: 0.005 }),
      tone(210, 0.06, 0.08, { f1: 140, when: 0.05, lp: 900 }),
    ],
    launch: [
      noise(3200, 1100, 0.1, 0.11, { q: 0.9, atk: 0.005 }),
      noise(2800, 1300, 0.09, 0.09, { when: 0.09, q: 0.9, atk: 0.005 }),
      tone(240, 0.07, 0.08, { f1: 150, when: 0.16, lp: 900 }),
    ],
    back: [noise(1300, 2900, 0.08, 0.1, { q: 0.9, atk: 0.005 })],
  },
  pop: {
    move: [tone(520, 0.07, 0.13, { f1: 190, atk: 0.004 })],
    focus: [tone(640, 0.09, 0.16, { f1: 210, atk: 0.004 })],
    launch: [tone(520, 0.08, 0.14, { f1: 180, atk: 0.004 }), tone(760, 0.1, 0.15, { f1: 260, when: 0.08, atk: 0.004 })],
    back: [tone(420, 0.08, 0.13, { f1: 170, atk: 0.004 })],
  },
  bubble: {
    move: [tone(340, 0.09, 0.12, { f1: 690, lp: 2600 })],
    focus: [tone(320, 0.13, 0.15, { f1: 760, lp: 2600 })],
    launch: [tone(300, 0.12, 0.14, { f1: 700, lp: 2600 }), tone(420, 0.14, 0.13, { f1: 940, when: 0.09, lp: 2600 })],
    back: [tone(690, 0.11, 0.12, { f1: 330, lp: 2600 })],
  },
  coin: {
    move: [tone(E6, 0.07, 0.09, { lp: 5200 })],
    focus: [tone(B5, 0.07, 0.1, { lp: 5200 }), tone(E6, 0.16, 0.1, { when: 0.06, lp: 5200 })],
    launch: [
      tone(B5, 0.07, 0.1, { lp: 5200 }),
      tone(E6, 0.1, 0.1, { when: 0.06, lp: 5200 }),
      tone(A6, 0.2, 0.09, { when: 0.13, lp: 5200 }),
    ],
    back: [tone(E6, 0.07, 0.09, { lp: 5200 }), tone(B5, 0.14, 0.09, { when: 0.06, lp: 5200 })],
  },
  paw: {
    move: [tone(150, 0.1, 0.16, { f1: 72, lp: 500, atk: 0.008 })],
    focus: [tone(165, 0.13, 0.19, { f1: 76, lp: 520, atk: 0.008 }), noise(900, 500, 0.05, 0.03, { q: 0.8 })],
    launch: [
      tone(150, 0.11, 0.17, { f1: 70, lp: 500, atk: 0.008 }),
      tone(175, 0.13, 0.18, { f1: 82, when: 0.1, lp: 520, atk: 0.008 }),
    ],
    back: [tone(138, 0.12, 0.16, { f1: 68, lp: 480, atk: 0.008 })],
  },
  twinkle: {
    move: [tone(C7, 0.12, 0.07, { lp: 6000 })],
    focus: [
      tone(G6, 0.14, 0.08, { lp: 6000 }),
      tone(C7, 0.18, 0.08, { when: 0.05, lp: 6000 }),
      tone(E7, 0.24, 0.07, { when: 0.1, lp: 6000 }),
    ],
    launch: [
      tone(E6, 0.12, 0.08, { lp: 6000 }),
      tone(A6, 0.14, 0.08, { when: 0.05, lp: 6000 }),
      tone(C7, 0.16, 0.08, { when: 0.1, lp: 6000 }),
      tone(E7, 0.26, 0.07, { when: 0.15, lp: 6000 }),
    ],
    back: [tone(C7, 0.12, 0.07, { lp: 6000 }), tone(G6, 0.18, 0.07, { when: 0.05, lp: 6000 })],
  },
};
