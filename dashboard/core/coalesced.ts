// Answers a burst of requests with one run.

/** The job runs `delayMs` after the first call; calls meanwhile add nothing and do not put it off. */
export function coalesced(job: () => unknown, delayMs: number) {
  let isWaiting = false;
  return () => {
    if (isWaiting) return;
    isWaiting = true;
    setTimeout(() => {
      isWaiting = false;
      job();
    }, delayMs);
  };
}
