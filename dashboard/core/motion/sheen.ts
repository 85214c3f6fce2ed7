// The soft light on a glass control follows the pointer.

/** The controls on which the stylesheet draws that light. */
export const GLASS_SHEEN_SELECTOR = '.glass:is(button, a), .tab, .set-tab, .set-close, .play-btn, .seg button';

export function startSheen() {
  let lit: HTMLElement | null = null;
  let x = 0;
  let y = 0;
  let pending = 0;

  function write() {
    pending = 0;
    const { left, top, width, height } = lit?.getBoundingClientRect() ?? new DOMRect();
    if (!lit || !width || !height) return;
    lit.style.setProperty('--lg-px', `${(((x - left) / width) * 100).toFixed(1)}%`);
    lit.style.setProperty('--lg-py', `${(((y - top) / height) * 100).toFixed(1)}%`);
  }

  function onMove({ target, clientX, clientY }: PointerEvent) {
    const { classList } = document.documentElement;
    // The controller has marks of its own.
    if (document.hidden || classList.contains('anim-paused') || classList.contains('pad-mode')) return;
    const control = target instanceof Element ? target.closest<HTMLElement>(GLASS_SHEEN_SELECTOR) : null;
    if (!control) return;
    lit = control;
    x = clientX;
    y = clientY;
    if (!pending) pending = requestAnimationFrame(write);
  }

  document.addEventListener('pointermove', onMove, { passive: true });
}
