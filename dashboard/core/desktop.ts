// The page's way to the host. A plain web page has none, an older host may lack an operation.
import type { Desktop } from '../../bridge/desktop.ts';

export const desktop = (globalThis as { desktop?: Partial<Desktop> }).desktop;

export const hasDesktop = desktop !== undefined;

type Operation = Exclude<keyof Desktop, 'isDesktop'>;

/**
 * What the host's operation returns; null without a host, without the operation, or when the call throws.
 * The rejections of a returned promise are the caller's.
 */
export function desktopCall<Name extends Operation>(
  name: Name,
  ...args: Parameters<Desktop[Name]>
): ReturnType<Desktop[Name]> | null {
  const operation = desktop?.[name] as ((...args: unknown[]) => ReturnType<Desktop[Name]>) | undefined;
  if (!operation) return null;
  try {
    return operation(...args);
  } catch {
    return null;
  }
}
