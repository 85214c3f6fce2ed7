/*
 * Plays UI sounds into a pretend audio context and checks what would be heard, when and for how
 * long. Each source that the synth creates adds a record to `played`, and its start, stop and
 * pitch glides are written into that record later. The synth keeps one context for the whole run,
 * so the tests share it and their order matters.
 */
import assert from 'node:assert/strict';
import { beforeEach, mock, test } from 'node:test';
import { settings } from '../stores/settings.ts';
import { sndFocus, sndMove, sndPlay, UI_SOUND_LIST, uiSoundPack } from './sounds.ts';
import { ensureAudio, uiNoise, uiTone } from './synth.ts';
import { UI_SOUND_VOICES } from './voices.ts';

interface Played {
  kind: 'tone' | 'noise';
  start: number;
  stop: number;
  glidesTo: number[];
}

let played: Played[] = [];
let contexts = 0;

/** Notes what would sound. */
class PretendAudio {
  currentTime = 10;
  /**
   * Half a second at this rate is 50 samples, the length of the array that `createBuffer` hands
   * out.
   */
  sampleRate = 100;
  state = 'running';
  destination = {};
  constructor() {
    contexts += 1;
  }
  async suspend() {
    this.state = 'suspended';
  }
  /**
   * An async body without an await runs at once, so the tests can read the new state right after
   * the call.
   */
  async resume() {
    this.state = 'running';
  }
  param(glidesTo: number[] = []) {
    return { value: 0, setValueAtTime() {}, exponentialRampToValueAtTime: (to: number) => void glidesTo.push(to) };
  }
  source(kind: Played['kind']) {
    const sound: Played = { kind, start: 0, stop: 0, glidesTo: [] };
    played.push(sound);
    return {
      frequency: this.param(sound.glidesTo),
      connect: <Node>(node: Node) => node,
      start: (start: number) => Object.assign(sound, { start }),
      stop: (stop: number) => Object.assign(sound, { stop }),
    };
  }
  createOscillator = () => this.source('tone');
  createBufferSource = () => this.source('noise');
  createGain = () => ({ gain: this.param(), connect: <Node>(node: Node) => node });
  /**
   * A filter's glide is booked on the newest source, which works because `uiNoise` creates its
   * source before its band filter.
   */
  createBiquadFilter = () => ({
    frequency: this.param(played.at(-1)?.glidesTo),
    Q: this.param(),
    connect: <Node>(node: Node) => node,
  });
  createBuffer = () => ({ getChannelData: () => new Float32Array(50) });
}

mock.timers.enable({ apis: ['setTimeout'] });

beforeEach(() => {
  played = [];
  Object.assign(globalThis, { AudioContext: PretendAudio });
  Object.assign(settings, { uiSounds: true, uiVolume: 0.5, uiSound: 'coin' });
});

// Must stay the first test: any earlier sound would have built the shared context, and the count
// would no longer be 0.
test('nothing is built while UI sounds are off', () => {
  settings.uiSounds = false;
  sndFocus();
  assert.deepEqual([contexts, played.length], [0, 0]);
});

test('the output rests after half a minute of silence and wakes for the next sound', () => {
  const output = ensureAudio();
  mock.timers.tick(29_000);
  sndMove();
  mock.timers.tick(29_000);
  assert.equal(output?.state, 'running');
  // The second move restarted the 30 seconds, so the rest comes at 29 + 1 seconds after it, not
  // after the first.
  mock.timers.tick(1000);
  assert.equal(output?.state, 'suspended');
  sndMove();
  assert.equal(output?.state, 'running');
});

test('every voice answers every action', () => {
  const ids = UI_SOUND_LIST.map(voice => voice.id).filter(id => id !== 'none');
  assert.deepEqual(ids.sort(), Object.keys(UI_SOUND_VOICES).sort());
  for (const id of ids) {
    settings.uiSound = id;
    for (const action of ['move', 'focus', 'launch', 'back'] as const) {
      played = [];
      sndPlay(action);
      assert.ok(played.length > 0 && played.every(sound => sound.stop > sound.start), `${id} ${action}`);
    }
  }
});

test('an unknown voice plays the coin, "none" plays nothing', () => {
  settings.uiSound = 'chime';
  assert.equal(uiSoundPack(), 'coin');
  sndFocus();
  // Sources stop 0.05 s after their envelope ends: 0.07 becomes 0.12, and 0.16 becomes 0.21.
  assert.deepEqual(
    played.map(({ start, stop }) => [start, Number((stop - start).toFixed(3))]),
    [
      [10, 0.12],
      [10.06, 0.21],
    ],
  );
  settings.uiSound = 'none';
  played = [];
  sndFocus();
  assert.equal(played.length, 0);
});

test('what nobody could hear is not built', () => {
  settings.uiVolume = 0.01;
  // The slider at 0.01 gives a gain of about 0.00105. Coin's 0.09 then peaks near 0.000094, under
  // the 0.0001 limit, while droplet's 0.11 reaches 0.000115 and plays its three partials.
  const heard: Record<string, number> = { coin: 0, droplet: 3 };
  for (const [voice, parts] of Object.entries(heard)) {
    played = [];
    settings.uiSound = voice;
    sndMove();
    assert.equal(played.length, parts, voice);
  }
  settings.uiSound = 'paw';
  played = [];
  sndFocus();
  assert.deepEqual(
    played.map(sound => sound.kind),
    ['tone'],
  );
});

test('glides end where they can still be heard', () => {
  uiTone({ f0: 200, f1: 10 });
  uiNoise({ f0: 200, f1: 10 });
  assert.deepEqual(
    played.map(sound => sound.glidesTo),
    [[30], [40]],
  );
});
