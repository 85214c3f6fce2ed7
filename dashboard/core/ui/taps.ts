// Some buttons show only while a pointer is over their card. A finger brings them up by its tap, which then lands on
// one of them: it was meant for what lay there before.
import { pressed } from './scrim.ts';

export function watchTaps() {
  const onClick = (event: PointerEvent) => {
    const button = event.pointerType === 'touch' && event.target instanceof Element && event.target.closest('button');
    const meant = pressed();
    // What was drawn anew under the finger is what the finger meant.
    if (!button || !meant?.isConnected || button.contains(meant)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    meant.dispatchEvent(new PointerEvent(event.type, event));
  };
  addEventListener('click', onClick, { capture: true });
}
