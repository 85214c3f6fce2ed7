// The health summary: one line for each system, with its failures and what else it has to tell.
import type { CpuDiag } from '../../../bridge/host.ts';
import type { ArtDiag, TrailerDiag } from '../../../bridge/media.ts';
import { attempt } from '../../../common/attempt.ts';
import { counted } from '../../../common/words.ts';
import type { PerfTierInfo } from '../../core/motion/tier.ts';
import type { DiagFacts, GateFacts } from './facts.ts';

/** The window shell's names of its processes and ours, in the order they are written. */
const PROCESS_KINDS: Record<string, string> = { Browser: 'browser', Tab: 'renderer', GPU: 'gpu', Utility: 'utility' };

/**
 * This prefix both finds the summary line in the art log and is cut off again by its length.
 */
const QUEUE_LINE = '[art] queue:';

/**
 * Drops every falsy piece, so callers can write a condition and its text with &&. Undefined, an
 * empty string and the number 0 all vanish without leaving a stray separator.
 */
export const joinPresent = (pieces: unknown[], separator: string) => pieces.filter(Boolean).join(separator);

/**
 * Sums the load by kind of process. The known kinds come first in their fixed order, then unknown
 * ones in lower case as they turn up. Two Tab processes at 1.2 and 2 give "renderer 3.2%".
 */
function cpuText({ metrics, sampler }: CpuDiag) {
  const kinds = new Set([...Object.keys(PROCESS_KINDS), ...metrics.map(({ type }) => type)]);
  const sums = [...kinds].map(kind => {
    const ofKind = metrics.filter(({ type }) => type === kind);
    const percent = ofKind.reduce((sum, { cpu }) => sum + cpu, 0);
    // A kind without processes yields 0 here and is dropped by joinPresent, while an idle one that
    // exists still shows as 0.0%.
    return ofKind.length && `${PROCESS_KINDS[kind] ?? kind.toLowerCase()} ${percent.toFixed(1)}%`;
  });
  const cadence = Math.round((sampler?.intervalMs ?? 2000) / 1000);
  const method = sampler ? ` (persistent sampler, ${cadence}s cadence, ${sampler.samples ?? 0} samples)` : '';
  return `cpu (of one core): ${joinPresent(sums, ', ')}${method}`;
}

/**
 * A core count of 0 means unknown here and is written as "?", whereas an unknown memory size is
 * simply left out.
 */
function tierText({ tier, cores, deviceMemory, renderer }: PerfTierInfo) {
  const signals = [`${cores || '?'} threads`, deviceMemory && `${deviceMemory}GB`, renderer.slice(0, 60)];
  return `perf tier ${tier} (${joinPresent(signals, ', ')})`;
}

const gateText = (gate: GateFacts) =>
  `ambient gate ${gate.cadenceHz}Hz (${gate.held} animations held, ${gate.isActive ? 'active' : 'stilled'}); ` +
  `paint: mode ${gate.mode}, backdrop ${gate.isFrozen ? 'FROZEN' : 'live'}, gate ${gate.stepsPerSec} steps/s, ` +
  `${gate.nativeRunning} native animations running, ${gate.backdropSurfaces} backdrop-filter surfaces`;

/**
 * The log can hold several summaries, so the search runs from the end to get the newest.
 */
function artText({ log, resting }: ArtDiag) {
  const summary = log.findLast(line => line.startsWith(QUEUE_LINE));
  const queue = summary?.slice(QUEUE_LINE.length).trim() ?? '(no summary yet)';
  return `queue: ${queue}; resting on non-Steam art or still pending despite a Steam appid: ${resting.length}`;
}

export const trailerCounts = ({ counts: { present = 0, absent = 0, unknown = 0 } }: TrailerDiag) =>
  `settled present: ${present}, proven none: ${absent}, pending: ${unknown}`;

/**
 * Keyed by system tag. A tag without an entry, such as settings, gets just its state, and so does
 * one whose writer returns nothing.
 */
const EXTRAS: Record<string, (facts: DiagFacts) => string | undefined> = {
  app: ({ cpu, frameMs, tier, gate }) =>
    joinPresent(
      [
        cpu?.metrics.length && cpuText(cpu),
        frameMs && `frame ${frameMs.toFixed(1)}ms avg (${Math.round(1000 / frameMs)} fps)`,
        tier && tierText(tier),
        gate && gateText(gate),
      ],
      '; ',
    ),
  art: ({ art }) => art && artText(art),
  trailers: ({ trailers }) => trailers && trailerCounts(trailers),
  music: ({ musicHealth }) => musicHealth,
  friends: ({ friendsLoadError }) => friendsLoadError && `friends list could not load: ${friendsLoadError}`,
  screensaver: ({ screensaverHealth }) => screensaverHealth,
};

/**
 * Keeps the order of facts.systems. Statistics under a tag that is not listed there do not appear.
 */
export const diagHealthLines = (facts: DiagFacts): string[] =>
  facts.systems.map(tag => {
    // Page and host count separately under the same tag: 1 failure in the page and 2 in the host
    // make "3 failures this session".
    const failures = (facts.pageStats[tag]?.failures ?? 0) + (facts.main?.stats?.[tag]?.failures ?? 0);
    const state = failures ? `${counted(failures, 'failure')} this session` : 'ok';
    // The attempt covers the extras alone, so a malformed report costs the rest of the line but
    // not the state. For app, one throwing piece takes the frame, tier and gate texts with it.
    return joinPresent([`[${tag}] ${state}`, attempt(() => EXTRAS[tag]?.(facts))], ' - ');
  });
