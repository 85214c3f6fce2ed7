// UI sounds are made on the spot. Each piece plays on the audio context's own clock and drops its nodes when it ends.
import { settings } from '../stores/settings.ts';
import { audioFocusMuted, uiVol } from './volume.ts';

/** Below this gain nothing can be heard; envelopes also start and end here, since they cannot reach zero. */
const SILENCE = 0.0001;

/** An output that stands open costs more than the rest of a page at rest, and keeps the sound device awake. */
const REST_AFTER_MS = 30_000;

let audioCtx: AudioContext | null = null;
let resting: ReturnType<typeof setTimeout> | undefined;
let uiNoiseBuf: AudioBuffer | null = null;

/**
 * The page's audio output; null while UI sounds must be silent. Engines let it sound only after a press,
 * so controls call this first in their handlers.
 */
export function ensureAudio(): AudioContext | null {
  if (!settings.uiSounds || audioFocusMuted()) return null;
  try {
    audioCtx ??= new AudioContext();
  } catch {
    return null;
  }
  if (audioCtx.state === 'suspended') audioCtx.resume().catch(() => {});
  clearTimeout(resting);
  resting = setTimeout(() => audioCtx?.suspend(), REST_AFTER_MS);
  return audioCtx;
}

interface Piece {
  context: AudioContext;
  peak: number;
  start: number;
  end: number;
}

function piece(baseGain: number, dur: number, when: number): Piece | null {
  const context = ensureAudio();
  const peak = baseGain * uiVol();
  if (!context || peak < SILENCE) return null;
  const start = context.currentTime + when;
  return { context, peak, start, end: start + dur };
}

/** A gain node that rises to the peak and falls back to silence within the piece. */
function envelope({ context, start, end }: Piece, peak: number, attack: number): GainNode {
  const node = context.createGain();
  node.gain.setValueAtTime(SILENCE, start);
  node.gain.exponentialRampToValueAtTime(peak, start + attack);
  node.gain.exponentialRampToValueAtTime(SILENCE, end);
  return node;
}

function filter({ context }: Piece, type: BiquadFilterType, frequency: number, q: number): BiquadFilterNode {
  const node = context.createBiquadFilter();
  node.type = type;
  node.frequency.value = frequency;
  node.Q.value = q;
  return node;
}

/** Plays a source through the given nodes to the output. */
function play({ context, start, end }: Piece, source: AudioScheduledSourceNode, ...nodes: AudioNode[]) {
  let last: AudioNode = source;
  for (const node of [...nodes, context.destination]) last = last.connect(node);
  source.start(start);
  source.stop(end + 0.05);
}

function glide(frequency: AudioParam, { start, end }: Piece, from: number, to: number | undefined) {
  frequency.setValueAtTime(from, start);
  if (to) frequency.exponentialRampToValueAtTime(to, end);
}

function oscillator(piece: Piece, from: number, to?: number, type: OscillatorType = 'sine') {
  const source = piece.context.createOscillator();
  source.type = type;
  glide(source.frequency, piece, from, to);
  return source;
}

/** A soft drop: three partials under one low-pass. */
export function droplet(freq: number, dur = 0.3, gain = 0.2, when = 0) {
  const drop = piece(gain, dur, when);
  if (!drop) return;
  const soft = filter(drop, 'lowpass', 2600, 0.4);
  for (const [multiple, level] of [
    [1, 1],
    [2, 0.09],
    [3, 0.03],
  ] as const) {
    play(drop, oscillator(drop, freq * multiple), envelope(drop, drop.peak * level, 0.018), soft);
  }
}

/** A small chime: partials as glass has them, sinking a little. */
export function glass(freq: number, dur = 0.12, gain = 0.2, when = 0) {
  const chime = piece(gain, dur, when);
  if (!chime) return;
  for (const [multiple, level] of [
    [1, 1],
    [2.99, 0.32],
    [5.41, 0.1],
  ] as const) {
    const pitch = freq * multiple;
    play(chime, oscillator(chime, pitch, pitch * 0.997), envelope(chime, chime.peak * level, 0.006));
  }
}

export interface ToneOptions {
  f0?: number;
  f1?: number;
  dur?: number;
  gain?: number;
  atk?: number;
  when?: number;
  lp?: number;
  type?: OscillatorType;
}

export function uiTone({ f0 = 440, f1, dur = 0.15, gain = 0.15, atk = 0.01, when = 0, lp, type }: ToneOptions) {
  const tone = piece(gain, dur, when);
  if (!tone) return;
  const source = oscillator(tone, f0, f1 && Math.max(30, f1), type);
  play(tone, source, envelope(tone, tone.peak, atk), ...(lp ? [filter(tone, 'lowpass', lp, 0.4)] : []));
}

export interface NoiseOptions {
  f0?: number;
  f1?: number;
  dur?: number;
  gain?: number;
  atk?: number;
  when?: number;
  q?: number;
}

export function uiNoise({ f0 = 800, f1, dur = 0.15, gain = 0.1, atk = 0.03, when = 0, q = 1.1 }: NoiseOptions) {
  const noise = piece(gain, dur, when);
  if (!noise) return;
  uiNoiseBuf ??= makeNoise(noise.context);
  const source = noise.context.createBufferSource();
  source.buffer = uiNoiseBuf;
  source.loop = true;
  const band = filter(noise, 'bandpass', f0, q);
  glide(band.frequency, noise, f0, f1 && Math.max(40, f1));
  play(noise, source, band, envelope(noise, noise.peak, atk));
}

/** Half a second is long enough that its loop cannot be heard. */
function makeNoise(context: AudioContext): AudioBuffer {
  const buffer = context.createBuffer(1, context.sampleRate / 2, context.sampleRate);
  const samples = buffer.getChannelData(0);
  for (let at = 0; at < samples.length; at++) samples[at] = Math.random() * 2 - 1;
  return buffer;
}
