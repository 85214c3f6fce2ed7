// How much may move on the page.

/** The system asks for as little motion as possible. */
export const reducedMotion = () => matchMedia('(prefers-reduced-motion: reduce)').matches;

export function bgMotionAllowed(): boolean {
  const root = document.documentElement.classList;
  return (
    !reducedMotion() &&
    !root.contains('anim-paused') &&
    !root.contains('idle-settled') &&
    !document.body.classList.contains('bg-still')
  );
}
