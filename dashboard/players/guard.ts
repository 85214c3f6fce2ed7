// Generations of work: what belongs to one holds its signal, and ends when the next one begins.

export function createGuard() {
  let current = new AbortController();
  return {
    get signal() {
      return current.signal;
    },
    /** Ends the current generation and answers the signal of the next. */
    raise() {
      const ended = current;
      current = new AbortController();
      ended.abort();
      return current.signal;
    },
  };
}
