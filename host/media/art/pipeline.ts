// Takes one class of games through Steam's routes and the fallback. No game waits for another:
// each is published the moment its own facts are in.
import { chunksOf } from '../../../common/lists.ts';
import type { Clock } from '../../../platform/platform.ts';
import { runPool } from '../../pool.ts';
import { APPDETAILS_CHUNK } from '../../steam/store/appdetails.ts';
import type { ArtRecord } from './records.ts';
import type { FetchAppdetails, SteamRoutes } from './steam.ts';
import { steamWork } from './work.ts';

/** HEAD requests are light, so this pool is the wide one. */
const PROBE_POOL_LIMIT = 24;
const POOL_LIMIT = 6;

interface PipelineParts {
  steam: SteamRoutes;
  clock: Clock;
  /** Composes the records and pushes them. */
  publish(recs: ArtRecord[]): void;
  /** Asks SteamGridDB if the game needs it. */
  sgdbStage(rec: ArtRecord, key: string): Promise<void>;
  isLibraryWaiting(): boolean;
  /** Puts the games back into the queue when library work waits; says whether it did. */
  yieldToLibrary(recs: ArtRecord[]): boolean;
  save(): void;
  log(message: string): void;
}

interface PipelineOptions {
  sgdbKey: string;
  klass: 'library' | 'background';
  fetchAppdetails: FetchAppdetails;
}

export function createPipeline(parts: PipelineParts) {
  const { steam, clock, publish, sgdbStage, isLibraryWaiting, yieldToLibrary, save, log } = parts;

  async function askStoreAssets(recs: ArtRecord[]) {
    const byAppid = new Map(recs.map(rec => [String(rec.appid), rec]));
    await steam.getItemsBatch([...byAppid.keys()], chunk => publish(chunk.flatMap(appid => byAppid.get(appid) ?? [])));
    publish(recs);
  }

  /** Answers the games that settled without app details and still lack their capsule. */
  async function probeAndSettle(recs: ArtRecord[], fetchAppdetails: FetchAppdetails): Promise<ArtRecord[]> {
    const detailsQueue: ArtRecord[] = [];
    const needCapsule: ArtRecord[] = [];
    let pipelineDone = false;
    let wakeConsumer = () => {};

    async function detailsConsumer() {
      while (detailsQueue.length || !pipelineDone) {
        const chunk = detailsQueue.splice(0, APPDETAILS_CHUNK);
        if (!chunk.length) {
          await new Promise<void>(wake => {
            wakeConsumer = wake;
          });
          continue;
        }
        const answerFor = await fetchAppdetails(chunk);
        for (const rec of chunk) {
          await steam.settle(rec, answerFor(rec));
          publish([rec]);
        }
      }
    }

    async function probeGame(rec: ArtRecord) {
      const { urls } = await steam.runProbes(rec);
      if (!urls.grid || !urls.hero) {
        detailsQueue.push(rec);
        return wakeConsumer();
      }
      await steam.settle(rec);
      if (!rec.facts.capsule) needCapsule.push(rec);
      publish([rec]);
    }

    const probing = runPool(recs, PROBE_POOL_LIMIT, probeGame).finally(() => {
      pipelineDone = true;
      wakeConsumer();
    });
    for (const outcome of await Promise.allSettled([probing, detailsConsumer()])) {
      if (outcome.status === 'rejected') throw outcome.reason;
    }
    publish(recs);
    save();
    return needCapsule;
  }

  async function askSgdb(recs: ArtRecord[], { sgdbKey, klass }: PipelineOptions) {
    const block = klass === 'background' ? POOL_LIMIT : recs.length;
    for (let at = 0; at < recs.length; at += block) {
      if (klass === 'background' && yieldToLibrary(recs.slice(at))) break;
      await runPool(recs.slice(at, at + block), POOL_LIMIT, rec => sgdbStage(rec, sgdbKey));
    }
    save();
  }

  /** Only the Deals rows read these facts, so they come last. */
  async function addCapsuleFacts(recs: ArtRecord[], fetchAppdetails: FetchAppdetails) {
    for (const chunk of chunksOf(recs, APPDETAILS_CHUNK)) {
      const answerFor = await fetchAppdetails(chunk);
      const answered = chunk.filter(rec => answerFor(rec).ok);
      await runPool(answered, POOL_LIMIT, rec => steam.settle(rec, answerFor(rec)));
      // What the items left open is asked one game at a time. New games must not wait minutes for facts that a later run fetches too.
      if (isLibraryWaiting()) break;
    }
    publish(recs);
  }

  return async function runPipeline(recs: ArtRecord[], options: PipelineOptions) {
    const { klass, fetchAppdetails } = options;
    if (!recs.length || (klass === 'background' && yieldToLibrary(recs))) return;
    const times: string[] = [];
    async function timed<Result>(phase: string, work: () => Promise<Result>) {
      const startedAt = clock.now();
      const result = await work();
      times.push(`${phase} ${clock.now() - startedAt}ms`);
      return result;
    }
    // The others lack only what SteamGridDB may have.
    const steamGames = recs.filter(rec => steamWork(rec, clock.now()));
    await timed('batch', () => askStoreAssets(steamGames));
    const needCapsule = await timed('probes', () => probeAndSettle(steamGames, fetchAppdetails));
    await timed('sgdb', () => askSgdb(recs, options));
    await timed('capsule', () => addCapsuleFacts(needCapsule, fetchAppdetails));
    log(`queue stages (${klass}): ${recs.length} games, ${times.join(', ')}`);
  };
}
