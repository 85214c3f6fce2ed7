// The music with made-up outputs and services, for tests without a page.
import '../testing.ts';

import { answers, takeCalls } from '../../../tests/made-up-host.ts';
import { storageOf, useStorage } from '../../../tests/storage.ts';
import type { ViewName } from '../../core/stores/model.ts';
import { settings } from '../../core/stores/settings.ts';
import { gameOf, pretend } from '../../core/testing.ts';
import { home } from '../../home/api.ts';
import { handClock, video, watchLog } from '../testing.ts';
import { YT_STATE, type YtOptions } from '../youtube.ts';
import { createMusic } from './music.ts';
import { createVerdicts } from './verdicts.ts';

/**
 * Give an address that begins with "dead" to get a clip that will not play. No `collectionName` is
 * set here, because the made-up fetch adds one.
 */
export const previewOf = (previewUrl: string, trackName = 'Main Theme', artistName = 'Nova') => ({
  trackName,
  artistName,
  previewUrl,
});

/** A 30-second clip. One whose address begins with "dead" reports an error at each load. */
class MadeUpAudio extends EventTarget {
  /**
   * Keeps each address that was ever set, oldest first, so a test can check how often and in what
   * order clips were loaded.
   */
  loads: string[] = [];
  error: MediaError | null = null;
  loop = false;
  preload = '' as const;
  volume = 1;
  currentTime = 0;
  duration = 30;
  paused = true;
  ended = false;

  /**
   * The latest load, so `src` and `loads` cannot disagree.
   */
  get src() {
    return this.loads.at(-1) ?? '';
  }

  set src(address: string) {
    this.loads.push(address);
    this.error = address.startsWith('dead') ? ({} as MediaError) : null;
    // `error` is set at once but the event comes later, as on a real element, so a listener added
    // just after `src` still hears it. The hand clock's `pass` awaits a `setImmediate` of its own
    // before it looks at its waits, so even a pass of 0 ms delivers the event.
    if (this.error) setImmediate(() => this.dispatchEvent(new Event('error')));
  }

  /**
   * Resolves even for a dead address, whose trouble shows only through `error` and its event.
   * Nothing in this class moves `currentTime` or sets `ended`, so a test that needs them writes
   * them itself.
   */
  async play() {
    this.paused = false;
  }

  pause() {
    this.paused = true;
  }
}

/** Reports ready and its states only when the test says so. */
function madeUpSongPlayer() {
  const song = { loads: [] as unknown[], state: YT_STATE.UNSTARTED, time: 0, volume: 0, isMuted: true, players: 0 };
  // Changes the one object in place, since the test holds that same `song` and must see the
  // changes.
  const set = (change: Partial<typeof song>) => void Object.assign(song, change);
  let events: YtOptions['events'] | undefined;
  const create = (_: string, __: string, options: YtOptions) => {
    // The reports go to the handlers of the player created last. Before any player exists,
    // `events` is undefined and a report reaches nobody.
    events = options.events;
    song.players++;
    return {
      loadVideoById(asked: unknown) {
        // Only the state changes here. `onStateChange` stays silent until the test calls
        // `reports.state`.
        set({ loads: [...song.loads, asked], state: YT_STATE.BUFFERING });
      },
      playVideo() {},
      stopVideo: () => set({ state: YT_STATE.CUED }),
      mute: () => set({ isMuted: true }),
      // Unmuting raises a low volume: 0 becomes 5, while 40 stays 40. Code that unmutes must
      // therefore set its volume afterwards, or the test sees the 5.
      unMute: () => set({ isMuted: false, volume: Math.max(song.volume, 5) }),
      setVolume: (volume: number) => set({ volume }),
      seekTo: (time: number) => set({ time }),
      getPlayerState: () => song.state,
      getCurrentTime: () => song.time,
      getDuration: () => 180,
      getIframe: () => undefined,
      destroy() {},
    };
  };
  const reports = {
    ready: () => events?.onReady(),
    error: (data: number) => events?.onError({ data }),
    state(state: number) {
      // Set before the event goes out, so a handler that asks `getPlayerState` gets the state it
      // is being told of.
      set({ state });
      events?.onStateChange({ data: state });
    },
  };
  return { song, reports, create };
}

/**
 * Gives each hall's game a key of its own, so nothing kept by key for an earlier game is taken for
 * this one's.
 */
let lastKey = 0;

/** A game called Forge on Home, at full volume. `world` is what the test may change. */
export function musicHall({ isPressed = true, stored = {} } = {}) {
  // Must come before `createVerdicts`, which reads the storage once, as it is created.
  useStorage(storageOf(stored));
  Object.assign(settings, { musicVolume: 1, musicMuted: false, hoverMusic: true });
  const game = gameOf(String(++lastKey), { title: 'Forge' });
  pretend(home, { hubGame: () => game, visible: () => [game] });

  // The functions handed to the music read this object at each call, so a change in the middle of
  // a test counts from the next call on.
  const world = {
    view: 'home' as ViewName,
    isHidden: false,
    isAway: false,
    hasApi: true,
    date: 1e12,
    /** What iTunes finds for a term; null is its refusal. */
    itunes: (_term: string): object[] | null => [previewOf('good')],
  };
  const terms: string[] = [];
  globalThis.fetch = async address => {
    terms.push(new URL(String(address)).searchParams.get('term') ?? '');
    // A refusal stays undefined here and makes `ok` false. The collection name stands before the
    // spread, so a song that brings its own keeps it.
    const results = world.itunes(terms.at(-1) ?? '')?.map(song => ({ collectionName: 'Forge Soundtrack', ...song }));
    return {
      ok: Boolean(results),
      // Goes through text as a real response does, so the reader gets fresh objects, without
      // fields that are undefined.
      json: async () => JSON.parse(results ? JSON.stringify({ results }) : ''),
    } as Response;
  };
  answers.searchYouTube = () => ({ ok: true, results: [video('auto', 'Forge Theme')] });
  takeCalls('searchYouTube');

  const { clock, pass, waiting } = handClock();
  const { song, reports, create } = madeUpSongPlayer();
  const decks = [new MadeUpAudio(), new MadeUpAudio()] as const;
  // A copy to hand out from: the first `createAudio` gets `decks[0]` and the second `decks[1]`,
  // while `decks` keeps both for the test.
  const unused = [...decks];
  const shown = { line: '', note: '' };
  const verdicts = createVerdicts(() => world.date);
  const music = createMusic({
    clock,
    verdicts,
    loadYtApi: async () => world.hasApi,
    createYtPlayer: create,
    createAudio: () => unused.shift() as MadeUpAudio,
    view: () => world.view,
    isHidden: () => world.isHidden,
    isUserAway: () => world.isAway,
    renderMusicLine(_, track, kind) {
      // Null and undefined differ here: null says that the search ended with no theme, undefined
      // that it is still going on.
      shown.line = track ? `${track.trackName} (${kind})` : track === null ? 'no theme' : 'finding';
    },
    setMusicNote(text) {
      shown.note = text;
    },
  });
  if (isPressed) music.unlockAudio();
  return { game, music, world, verdicts, decks, song, reports, shown, terms, pass, waiting, log: watchLog() };
}
