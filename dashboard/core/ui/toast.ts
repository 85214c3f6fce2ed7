// The one-line notice at the bottom of the screen.
const SHOWN_MS = 3400;

/** The longest time that a timer takes. */
export const WHOLE_RUN_MS = 2 ** 31 - 1;

/** A notice that matters longer than others. */
let lasting = { message: '', until: 0 };
let hiding: ReturnType<typeof setTimeout> | undefined;

/** Ends a lasting notice before its time. */
export function endToast(message: string) {
  if (lasting.message !== message) return;
  lasting.until = 0;
  const notice = document.getElementById('toast');
  if (notice?.textContent === message) notice.classList.remove('show');
}

/** Replaces a notice that still shows. One that is given a longer time comes back after the others until it is over. */
export function toast(message: string, lastingMs = 0) {
  const notice = document.getElementById('toast');
  if (!notice) return;
  if (lastingMs) lasting = { message, until: Date.now() + lastingMs };

  const show = (text: string, shownMs: number) => {
    notice.textContent = text;
    notice.classList.toggle('lasting', text === lasting.message);
    notice.classList.add('show');
    clearTimeout(hiding);
    hiding = setTimeout(end, shownMs);
  };
  const end = () => {
    const leftMs = lasting.until - Date.now();
    if (leftMs > 0) show(lasting.message, leftMs);
    else notice.classList.remove('show');
  };
  show(message, lastingMs || SHOWN_MS);
}
