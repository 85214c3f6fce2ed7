// What the host tells about itself: diagnostics, the roadmap, relayed web content.
import type { DiagStats } from '../common/diag.ts';

/** Another program, or the hub of another account, listens where the page would find the user's storage. */
export interface TakenPort {
  port: number;
  byHub: boolean;
}

/**
 * Counts the changes of page storage, in the storage itself and in the host's copy: whichever counts less has missed some.
 * Every storage that the hub has used holds it, whatever the user has deleted.
 */
export const STORAGE_REVISION = 'zolvarin-storage-revision-v1';

export interface InstallOutcomes {
  last: unknown;
  history: unknown[];
}

export interface MainDiag {
  lines: string[];
  stats: Record<string, DiagStats>;
  sessionStart: string;
  installOutcomes: InstallOutcomes;
}

export interface CpuDiag {
  metrics: { type: string; cpu: number; memoryKB: number }[];
  sampler: { intervalMs: number; samples: number; method: string };
}

export interface RoadmapItem {
  text: string;
  done: boolean;
}

export interface RoadmapBoard {
  bugs: RoadmapItem[];
  future: RoadmapItem[];
  ideas: RoadmapItem[];
}

export interface FoundVideo {
  id: string;
  title: string;
  channel: string;
  duration: string;
  thumb: string;
}

/** One news entry: title, address, Unix seconds, feed label, body, lead image. */
export interface NewsItem {
  t: string;
  u: string;
  d: number;
  s: string;
  c: string;
  img: string;
  /** Only on items that ship with the page: the body's pictures that were found good. */
  imgs?: string[];
}

/** `ok` mirrors the HTTP status, so a refused page still carries its text. */
export interface FetchedText {
  ok: boolean;
  status: number;
  url: string;
  text: string;
  error?: string;
}

/** The session of the page's shop browser, whose requests the host filters. */
export const SHOP_PARTITION = 'persist:shop';
