// How the host words a failure and an outside address in its log lines.

/** One line: the kind of failure, when it has one of its own, and its message. */
export function diagReason(error: unknown): string {
  if (error === undefined || error === null || error === '') return 'unknown error';
  const { name, message } = error as { name?: string; message?: string };
  const text = message || String(error);
  if (name === 'TimeoutError' || name === 'AbortError') return `timeout (${text})`;
  return name && name !== 'Error' ? `${name}: ${text}` : text;
}

/** Host and path only: queries may carry keys, so nothing else of an address enters the log. */
export function diagHostPath(url: string): string {
  try {
    const { hostname, pathname } = new URL(url);
    return hostname + pathname;
  } catch {
    return '';
  }
}

/** The failure's own message, for answers. */
export const messageOf = (error: unknown): string => (error as Error | undefined)?.message || String(error);
