// Which pictures failed for which announcement, so that a rebuilt card does not walk through them again.
// Those that only timed out get one more try: at start the network is at its busiest.
import { playbackDiag } from '../../core/diag.ts';
import { wnCardPainted } from './feed.ts';

const DEFERRED_RETRY_MS = 45_000;

export function createFailureMemory(rebuildCards: () => void) {
  /** By announcement, then by address. */
  const wnCardFailed = new Map<string, Map<string, 'dead' | 'timeout'>>();
  const wnCardTimeoutRetried = new Set<string>();
  let wnDeferredRetryArmed = false;

  /** Forgets that these addresses timed out and answers them, once for each announcement. */
  function takeRetry(key: string, urls: string[]): string[] {
    const marks = wnCardFailed.get(key);
    if (!marks || wnCardTimeoutRetried.has(key)) return [];
    const timedOut = urls.filter(url => marks.get(url) === 'timeout');
    for (const url of timedOut) marks.delete(url);
    if (timedOut.length > 0) wnCardTimeoutRetried.add(key);
    return timedOut;
  }

  function wnDeferredRetryPass() {
    const retried = [...wnCardFailed].filter(([key, marks]) => takeRetry(key, [...marks.keys()]).length > 0);
    if (retried.length === 0) return;
    playbackDiag('news', `deferred timeout retry: ${retried.length} item(s) re-walked after startup settled`);
    rebuildCards();
  }

  function wnMarkFailed(key: string, url: string, reason: string) {
    const kind = reason.startsWith('timeout') ? 'timeout' : 'dead';
    wnCardFailed.set(key, (wnCardFailed.get(key) ?? new Map()).set(url, kind));
    if (kind === 'dead' || wnDeferredRetryArmed) return;
    wnDeferredRetryArmed = true;
    setTimeout(wnDeferredRetryPass, DEFERRED_RETRY_MS);
  }

  /** The picture servers may only have been busy. Answers whether a card without a picture gets another chance. */
  function forgetFailures(): boolean {
    const bare = [...wnCardFailed.keys()].filter(key => !wnCardPainted.has(key));
    for (const key of bare) {
      wnCardFailed.delete(key);
      wnCardTimeoutRetried.delete(key);
    }
    return bare.length > 0;
  }

  const untried = (key: string, urls: string[]) => urls.filter(url => !wnCardFailed.get(key)?.has(url));

  return { wnMarkFailed, untried, takeRetry, forgetFailures };
}

export type FailureMemory = ReturnType<typeof createFailureMemory>;
