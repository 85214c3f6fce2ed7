// Everything that the diagnostics text is written from, as plain data.
import type { CpuDiag, MainDiag } from '../../../bridge/host.ts';
import type { ArtDiag, PinStoreDiag, TrailerDiag } from '../../../bridge/media.ts';
import type { DiagStats } from '../../../common/diag.ts';
import type { PerfTierInfo } from '../../core/motion/tier.ts';

/** A record that a Setup left on disk: any field may be missing. */
export type InstallAttempt = { ok?: boolean } & Partial<
  Record<'at' | 'appVersion' | 'version' | 'flow' | 'stage' | 'entry' | 'causeCode' | 'file', string | null>
>;

export interface GateFacts {
  cadenceHz: number;
  held: number;
  isActive: boolean;
  isFrozen: boolean;
  mode: string;
  stepsPerSec: number;
  nativeRunning: number;
  backdropSurfaces: number;
}

/** What is left out could not be learned. */
export interface DiagFacts {
  /** "" without a host. */
  version: string;
  sessionStart: Date;
  now: Date;
  /** The tags that get a line in the health summary, in its order. */
  systems: string[];
  pageLines: string[];
  pageStats: Record<string, DiagStats>;
  /** 0 until the frames have been sampled once. */
  frameMs: number;
  tier?: PerfTierInfo;
  gate?: GateFacts;
  friendsLoadError?: string;
  screensaverHealth?: string;
  musicHealth?: string;

  main?: MainDiag;
  cpu?: CpuDiag;
  art?: ArtDiag;
  trailers?: TrailerDiag;
  pinStore?: PinStoreDiag;
}
