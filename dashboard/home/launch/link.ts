// Opens links that belong to other programs.
import { toast } from '../../core/ui/toast.ts';

/** These would run in the hub's own page, or replace it. */
const PAGE_SCHEMES = ['javascript:', 'data:', 'blob:'];

/** Read as the engine reads it, which overlooks blanks and tabs. Without a scheme it would name a page of the hub. */
const isLaunchLink = (url: string) => URL.canParse(url) && !PAGE_SCHEMES.includes(new URL(url).protocol);

/** Says so when a link must not be opened. */
export function refusesLink(url: string, title: string): boolean {
  if (isLaunchLink(url)) return false;
  toast(
    `Couldn't open the link of ${title}. It must begin with https:// or a launcher's own scheme, such as steam://.`,
  );
  return true;
}

/** A web page opens beside the hub; the system hands any other link to the program that owns its scheme. */
export function openLink(url: string) {
  if (/^https?:$/.test(new URL(url).protocol)) open(url, '_blank', 'noopener');
  else location.href = url;
}
