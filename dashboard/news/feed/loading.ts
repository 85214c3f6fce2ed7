// Waits for the picture of an image element, but not for ever.

export const PICTURE_PATIENCE_MS = 3000;

type Outcome = 'loaded' | 'error' | 'timeout';

const timers = new WeakMap<HTMLImageElement, ReturnType<typeof setTimeout>>();

export function stopWatching(image: HTMLImageElement) {
  clearTimeout(timers.get(image));
  image.onload = null;
  image.onerror = null;
}

/** Tells once how the element's address fared, at once when it is complete. A later watch of the element ends this one. */
export function watchPicture(image: HTMLImageElement, patienceMs: number, tell: (outcome: Outcome) => void) {
  const settle = (outcome: Outcome) => {
    stopWatching(image);
    tell(outcome);
  };
  const losePatience = () => {
    if (image.complete) return settle('loaded');
    if (image.loading !== 'lazy') return settle('timeout');
    // Out of sight a lazy picture has not even been asked for, so its time has not begun.
    image.loading = 'eager';
    watchPicture(image, patienceMs, tell);
  };

  if (image.complete) return settle('loaded');
  stopWatching(image);
  timers.set(image, setTimeout(losePatience, patienceMs));
  // A picture from the engine's cache was judged at once; its event may still come while the next one loads.
  image.onload = () => image.complete && settle('loaded');
  image.onerror = () => settle('error');
}
