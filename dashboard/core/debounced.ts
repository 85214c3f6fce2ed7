// Answers a burst of requests with one run, once it is over.

/** The job runs `quietMs` after the last call. */
export function debounced(job: () => unknown, quietMs: number) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return () => {
    clearTimeout(timer);
    timer = setTimeout(job, quietMs);
  };
}
