// The one-line notice at the bottom of the screen.
const SHOWN_MS = 3400;

/** The longest time that a timer takes. */
export const WHOLE_RUN_MS = 2 ** 31 - 1;

/** Notices that matter longer than others, and until when. */
const lasting = new Map<string, number>();
let hiding: ReturnType<typeof setTimeout> | undefined;

const place = () => document.getElementById('toast');

function show(message: string, shownMs: number) {
  const notice = place();
  if (!notice) return;
  notice.textContent = message;
  notice.classList.toggle('lasting', lasting.has(message));
  notice.classList.add('show');
  clearTimeout(hiding);
  hiding = setTimeout(showLasting, shownMs);
}

/** The one that ends first, so that each has its time; without any, the notice goes. */
function showLasting() {
  const left = [...lasting].map(([message, until]) => ({ message, leftMs: until - Date.now() }));
  const [next] = left.filter(({ leftMs }) => leftMs > 0).sort((one, other) => one.leftMs - other.leftMs);
  if (next) show(next.message, next.leftMs);
  else place()?.classList.remove('show');
}

/** Replaces a notice that still shows. One that is given a longer time comes back after the others until it is over. */
export function toast(message: string, lastingMs = 0) {
  if (!lastingMs) return show(message, SHOWN_MS);
  lasting.set(message, Date.now() + lastingMs);
  showLasting();
}

/** Ends a lasting notice before its time. */
export function endToast(message: string) {
  lasting.delete(message);
  if (place()?.textContent === message) showLasting();
}
