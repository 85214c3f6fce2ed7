// Writes the diagnostics text: a header, the health summary, the page's log and the host's five reports.

import type { ArtDiag, PinStoreDiag, TrailerDiag } from '../../../bridge/media.ts';
import { attempt } from '../../../common/attempt.ts';
import { localStamp } from '../../../common/stamp.ts';
import { MIB, mebibytes } from '../../../common/units.ts';
import type { DiagFacts, InstallAttempt } from './facts.ts';
import { diagHealthLines, joinPresent, trailerCounts } from './health.ts';

/**
 * An empty list counts as missing too, so a section never ends up as a bare heading.
 */
const orElse = (lines: string[] | undefined, placeholder: string) => (lines?.length ? lines : [placeholder]);

/**
 * The line about resting games is written even when there are none, ending in "none" so that it
 * reads as an answer.
 */
const artLines = ({ log, resting }: ArtDiag) => [
  ...orElse(log, '(no resolutions logged yet)'),
  `Resting on non-Steam art, or still pending, despite a Steam appid: ${resting.length ? '' : 'none'}`,
  ...resting.map(
    ({ key, appid, nonSteam, pending }) =>
      `${key} (${appid}) non-Steam: [${nonSteam.join(', ')}] pending: [${pending.join(', ')}]`,
  ),
];

/**
 * Details that are missing drop out of an entry's line, but a movie without a name still shows as
 * "", which tells it apart from no movie at all. The log follows the entries.
 */
const trailerLines = (trailers: TrailerDiag) => [
  trailerCounts(trailers),
  ...trailers.entries.map(({ appid, status, route, movie, reads, reason }) =>
    joinPresent(
      [
        `${appid}: ${status}`,
        route && `via ${route}`,
        movie && `"${movie.name ?? ''}"`,
        reads?.length && `reads [${reads.join(', ')}]`,
        reason && `last failure: ${reason}`,
      ],
      ' ',
    ),
  ),
  ...orElse(trailers.log, '(no trailer resolutions logged yet)'),
];

/**
 * The store line is there even with no games pinned, so the section's placeholder appears only
 * when the report is missing or malformed.
 */
const pinStoreLines = ({ totalBytes, capBytes, games, log }: PinStoreDiag) => [
  `store: ${mebibytes(totalBytes)} of ${Math.round(capBytes / MIB)} MiB cap, ${games.length} pinned game(s) held`,
  ...games.map(({ key, title, state, bytes }) => `${key}${title ? ` (${title})` : ''}: ${state} — ${mebibytes(bytes)}`),
  ...log,
];

/**
 * One line for a success, up to two for a failure. A record without ok counts as failed: { at:
 * 'then', version: '1', causeCode: 'EBUSY' } gives "then v1 ?: FAILED at ?" and below it "  cause:
 * EBUSY". Using || rather than ?? lets empty strings fall back to "?" as well.
 */
function installLines(record: InstallAttempt): string[] {
  const { at, ok, stage, entry, causeCode, file } = record;
  const which = `${at ?? ''} v${record.appVersion || record.version || '?'} ${record.flow || '?'}`;
  if (ok) return [`${which}: installed (stage ${stage || 'Complete'})`];
  const details = [entry && `entry: ${entry}`, causeCode && `cause: ${causeCode}`, file && `file: ${file}`];
  const cause = joinPresent(details, ' | ');
  // The second line is left out altogether when no detail is known, so that no blank one appears.
  return [`${which}: FAILED at ${stage || '?'}`, ...(cause ? [`  ${cause}`] : [])];
}

/** A report that is missing or malformed costs only its own section. */
const section = (tag: string, placeholder: string, write: () => string[] | undefined) => [
  `[${tag}]`,
  ...orElse(attempt(write), placeholder),
];

/**
 * Each block is a list of lines; lines are joined by one break and blocks by two. The page's log
 * is the one block after the header without a heading, since its lines carry their own tags.
 */
export function diagnosticsText(facts: DiagFacts): string {
  const { version, art, trailers, main, pinStore } = facts;
  // The cast checks nothing. A history that is not an array throws inside the install section's
  // attempt and costs that section alone.
  const installs = main?.installOutcomes?.history as InstallAttempt[] | undefined;
  const blocks = [
    [
      'Zolvarin diagnostics',
      `App version: ${version ? `v${version}` : 'web preview'}`,
      `Session started: ${facts.sessionStart.toLocaleString()}`,
      `Copied: ${facts.now.toLocaleString()}`,
    ],
    ['[health]', ...diagHealthLines(facts)],
    orElse(facts.pageLines, '(the log is empty)'),
    section('art', '(no art diagnostics)', () => art && artLines(art)),
    section('trailers', '(no trailer diagnostics)', () => trailers && trailerLines(trailers)),
    section('main', '(no main-process diagnostics)', () => main?.lines),
    section('pinstore', '(no pin store diagnostics)', () => pinStore && pinStoreLines(pinStore)),
    section('install', '(no install outcomes recorded)', () => installs?.flatMap(installLines)),
  ];
  // The tests split the text at these blank lines, so a blank line inside a block would shift
  // their sections.
  return blocks.map(lines => lines.join('\n')).join('\n\n');
}

/**
 * Without a version the name says "unknown" rather than the header's "web preview", which keeps
 * spaces out of it.
 */
export const exportFileName = (version: string, now: Date) =>
  `zolvarin-diagnostics-${version || 'unknown'}-${localStamp(now)}.txt`;
