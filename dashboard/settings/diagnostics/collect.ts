// Gathers the diagnostics from the page, the other features and the host. A source that fails is left out.
import { attempt } from '../../../common/attempt.ts';
import { askHost } from '../../core/desktop.ts';
import { DIAG_SYSTEMS, diagLines, diagSessionStart, diagStats } from '../../core/diag.ts';
import { AmbientGate, backdropSurfaceCount, CADENCE_HZ } from '../../core/motion/ambient.ts';
import { perfTierInfo } from '../../core/motion/tier.ts';
import { settings } from '../../core/stores/settings.ts';
import { players } from '../../players/api.ts';
import { steam } from '../../steam/api.ts';
import { appVersion } from '../about/version.ts';
import { ssHealth } from '../screensaver/screensaver.ts';
import type { GateFacts } from './facts.ts';
import { lastAvgMs } from './frames.ts';
import { withoutSecrets } from './secrets.ts';
import { diagnosticsText } from './text.ts';

/**
 * These readings are taken in one go under attempt below, so if one of them throws, the whole gate
 * is left out of the facts instead of being half filled.
 */
const gateFacts = (): GateFacts => ({
  cadenceHz: CADENCE_HZ,
  held: AmbientGate.registered(),
  isActive: AmbientGate.active(),
  isFrozen: AmbientGate.frozen(),
  mode: AmbientGate.mode(),
  stepsPerSec: AmbientGate.stepsPerSec(),
  nativeRunning: AmbientGate.nativeRunning(),
  backdropSurfaces: backdropSurfaceCount(),
});

/**
 * The five host reports are asked for together, so the wait is that of the slowest one. An answer
 * that is missing or not ok becomes undefined below, and its section then falls back to a
 * placeholder.
 */
export async function buildDiagnosticsText(): Promise<string> {
  const [main, art, trailers, cpu, pinStore] = await Promise.all([
    askHost('mainDiag'),
    askHost('artDiag'),
    askHost('trailerDiag'),
    askHost('cpuDiag'),
    askHost('pinStoreDiag'),
  ]);
  // The page's own facts are read after the wait, so lines logged while the host was answering are
  // still included. Main and cpu are passed on as the whole answer, the other three as its diag
  // part.
  const text = diagnosticsText({
    version: appVersion(),
    sessionStart: diagSessionStart,
    now: new Date(),
    systems: DIAG_SYSTEMS,
    pageLines: diagLines(),
    pageStats: diagStats(),
    frameMs: lastAvgMs,
    tier: perfTierInfo(),
    gate: attempt(gateFacts),
    friendsLoadError: steam.ask.friendsLoadError(),
    screensaverHealth: attempt(ssHealth),
    musicHealth: players.ask.musicAutoHealth(),
    main: main?.ok ? main : undefined,
    cpu: cpu?.ok ? cpu : undefined,
    art: art?.ok ? art.diag : undefined,
    trailers: trailers?.ok ? trailers.diag : undefined,
    pinStore: pinStore?.ok ? pinStore.diag : undefined,
  });
  // This runs last, over the finished text, so that host log lines and quoted error messages are
  // covered too.
  return withoutSecrets(text, [settings.steamKey, settings.sgdbKey]);
}
