// The one-line notice at the bottom of the screen.
const SHOWN_MS = 3400;

let hiding: ReturnType<typeof setTimeout> | undefined;

/** Replaces a notice that still shows. */
export function toast(message: string) {
  const notice = document.getElementById('toast');
  if (!notice) return;
  notice.textContent = message;
  notice.classList.add('show');
  clearTimeout(hiding);
  hiding = setTimeout(() => notice.classList.remove('show'), SHOWN_MS);
}
