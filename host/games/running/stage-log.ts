// Running detection, window actions, the Guide button and rumble fail quietly in normal use.
// With ZOLVARIN_DIAG=1 they tell each stage on the host's standard output.
import type { Environment } from '../../../platform/platform.ts';

export type StageLog = (...values: unknown[]) => void;

export function createStageLog(env: Environment, print: (line: string) => void = console.log): StageLog {
  if (env.ZOLVARIN_DIAG !== '1') return () => {};
  return (...values) => print(['[zolvarin:diag]', ...values].join(' '));
}
