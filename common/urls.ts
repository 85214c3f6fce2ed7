// Web addresses as texts.
import { attempt } from './attempt.ts';
import { textOf } from './records.ts';

export const isWebAddress = (address: string) => /^https?:\/\//i.test(address);

/** "" unless it is an http(s) address: no other scheme is ever requested or handed to the page. */
export const webUrlOf = (value: unknown) => (isWebAddress(textOf(value)) ? textOf(value) : '');

/** "" for what is no address. */
export const hostOf = (url: string) => attempt(() => new URL(url).hostname, '');

/** The domain itself counts too. */
export const isInDomain = (host: string, domain: string) => `.${host}`.endsWith(`.${domain.toLowerCase()}`);

export const isHostBelow = (url: string, domain: string) => isInDomain(hostOf(url), domain);

export const UNKNOWN_EXT = '.img';

/** The extension under which the host keeps the picture of an address, and the page asks for it. */
export function extForUrl(url: string): string {
  const path = attempt(() => new URL(url).pathname.toLowerCase(), '');
  return /\.(?:jpe?g|png|webp|gif)$/.exec(path)?.[0] ?? UNKNOWN_EXT;
}
