// The page's way to the host. A plain web page has none, an older host may lack an operation.

import type { Desktop } from '../../bridge/desktop.ts';
import { diagErrText, playbackDiag } from './diag.ts';

export const desktop = (globalThis as { desktop?: Partial<Desktop> }).desktop;

export const hasDesktop = desktop !== undefined;

type Operation = Exclude<keyof Desktop, 'isDesktop'>;

type Request = { [Name in Operation]: ReturnType<Desktop[Name]> extends Promise<unknown> ? Name : never }[Operation];

const callHost = (name: Operation, args: unknown[]) =>
  (desktop?.[name] as ((...args: unknown[]) => unknown) | undefined)?.(...args) ?? null;

function logFailure(name: Operation, error: unknown) {
  playbackDiag('app', `the host's ${name} failed: ${diagErrText(error)}`);
  return null;
}

/** A request to the host. Never rejects: null without a host, without the operation, or when the call fails. */
export async function askHost<Name extends Request>(
  name: Name,
  ...args: Parameters<Desktop[Name]>
): Promise<Awaited<ReturnType<Desktop[Name]>> | null> {
  try {
    return (await callHost(name, args)) as Awaited<ReturnType<Desktop[Name]>> | null;
  } catch (error) {
    return logFailure(name, error);
  }
}

/** The same for what answers at once: reads, notices and subscriptions. */
export function desktopCall<Name extends Exclude<Operation, Request>>(
  name: Name,
  ...args: Parameters<Desktop[Name]>
): ReturnType<Desktop[Name]> | null {
  try {
    return callHost(name, args) as ReturnType<Desktop[Name]> | null;
  } catch (error) {
    return logFailure(name, error);
  }
}

/** In the user's own browser, where they are signed in to its sites. */
export function openInBrowser(url: string) {
  if (desktop?.openExternal) void askHost('openExternal', url);
  else open(url, '_blank', 'noopener');
}
