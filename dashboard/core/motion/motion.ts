// How much may move on the page.
import { perfTierInfo } from './tier.ts';

/** The system asks for as little motion as possible. */
export const reducedMotion = () => matchMedia('(prefers-reduced-motion: reduce)').matches;

/**
 * Things take their new place at once: the user wants it so, or the machine has no graphics hardware and needs the
 * time for what must move.
 */
export const settlesAtOnce = () => reducedMotion() || Boolean(perfTierInfo()?.software);

export function bgMotionAllowed(): boolean {
  const root = document.documentElement.classList;
  return (
    !reducedMotion() &&
    !root.contains('anim-paused') &&
    !root.contains('idle-settled') &&
    !document.body.classList.contains('bg-still')
  );
}
