// Opens links that belong to other programs.

/** A web page opens beside the hub; the system hands any other link to the program that owns its scheme. */
export function openLink(url: string) {
  if (/^https?:\/\//i.test(url)) open(url, '_blank', 'noopener');
  else location.href = url;
}
