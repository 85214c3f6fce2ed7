// How failures, outside addresses, counts and names are worded, in log lines and on the page.
import { diagErrText } from './diag.ts';

/** One line: the kind of failure, when it has one of its own, and its message. */
export function diagReason(error: unknown): string {
  if (error === undefined || error === null || error === '') return 'unknown error';
  const { name } = error as { name?: string };
  return name === 'TimeoutError' || name === 'AbortError' ? `timeout (${messageOf(error)})` : diagErrText(error);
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

/** "1 game", "2 games". */
export const counted = (count: number, one: string, many = `${one}s`) => `${count} ${count === 1 ? one : many}`;

export const initialOf = (name: string, otherwise: string) => [...name.trim()][0]?.toUpperCase() ?? otherwise;
