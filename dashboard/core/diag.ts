// The page's diagnostics log: each feature writes its decisions and failures under its own tag.
import { createDiagLog, diagErrText } from '../../common/diag.ts';
import { hostOf } from '../../common/urls.ts';
import { exposeHooks } from './hooks.ts';
import { perfTierInfo, tierLine } from './motion/tier.ts';

export { diagErrText };

/** The tags with a line of their own in the health summary, in its order. */
export const DIAG_SYSTEMS = [
  'app',
  'art',
  'trailers',
  'music',
  'news',
  'friends',
  'sgdb',
  'library',
  'steam',
  'hub',
  'cache',
  'wizard',
  'settings',
  'deals',
  'quests',
  'screensaver',
  'pad',
  'pinstore',
];

const log = createDiagLog(line => console.info(line));

export const diagSessionStart = new Date();

/** Never throws. */
export const playbackDiag = (tag: string, message: string) => log.record(tag, message);

export const musicDiag = (message: string) => playbackDiag('music', message);

export const diagLines = log.lines;
export const diagStats = log.stats;

/** The host name of an address, the only part of it that a log line names; "" when there is none. */
export const diagUrlHost = hostOf;

/** The first thing the page does. */
export function openDiagLog() {
  exposeHooks({
    __playbackDiag: diagLines,
    __musicDiag: diagLines,
    __diagStats: diagStats,
    __diagSessionStart: () => diagSessionStart.toLocaleString(),
    __diagSystems: () => [...DIAG_SYSTEMS],
    __diagPush: playbackDiag,
  });

  const tier = perfTierInfo();
  if (tier) playbackDiag('app', tierLine(tier));
  addEventListener('unhandledrejection', ({ reason }) =>
    playbackDiag('app', `a promise was rejected and nobody handled it: ${diagErrText(reason)}`),
  );
  addEventListener('load', () => playbackDiag('app', 'dashboard loaded'));
}
