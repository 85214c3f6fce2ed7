// Seats the launcher stub: the host tool under the hub's name at the install root, where shortcuts point.
import { attempt } from '../../common/attempt.ts';
import { joinPath } from '../../platform/paths.ts';
import { retry } from '../disk/retry.ts';
import type { SetupMachine } from '../machine.ts';
import { APP_EXE_NAME } from '../names.ts';

const SWAP_FILE_BUDGET_MS = 30_000;
const SWAP_DIR_BUDGET_MS = 60_000;
const SWAP_RETRY_SLEEP_MS = 250;
const SWAP_FREE_RETRY_SLEEP_MS = 50;

function renameWithBudget({ blockingFiles: files, clock }: SetupMachine, from: string, to: string, budgetMs?: number) {
  const isFolder = attempt(() => files.stat(from).kind) === 'folder';
  const patience = {
    budgetMs: budgetMs ?? (isFolder ? SWAP_DIR_BUDGET_MS : SWAP_FILE_BUDGET_MS),
    pauseMs: () => (isFolder || !files.isFree(from) ? SWAP_RETRY_SLEEP_MS : SWAP_FREE_RETRY_SLEEP_MS),
  };
  return retry(clock, patience, () => files.rename(from, to));
}

/** Replaces whatever sits on the seat in one step, or leaves it as it is. Never rejects. */
export async function placeStubFile(
  machine: SetupMachine,
  { stubSource, installDir, budgetMs }: { stubSource: string; installDir: string; budgetMs?: number },
): Promise<{ placed: boolean; attempts: number; elapsedMs: number; error?: unknown }> {
  const { blockingFiles: files, app } = machine;
  const seat = joinPath(installDir, APP_EXE_NAME);
  const temp = `${seat}.stubtmp-${app.pid}`;
  try {
    files.copy(stubSource, temp);
    const { ok, attempts, elapsedMs, lastErr } = await renameWithBudget(machine, temp, seat, budgetMs);
    return ok ? { placed: true, attempts, elapsedMs } : { placed: false, attempts, elapsedMs, error: lastErr };
  } catch (error) {
    return { placed: false, attempts: 0, elapsedMs: 0, error };
  } finally {
    attempt(() => files.remove(temp));
  }
}
