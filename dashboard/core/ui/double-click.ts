// A double click where one click would do. Its second half must not land in the window that the first half opened,
// nor on what it uncovered, nor delete what moved under the pointer or confirm a question unread.
import { topWindow } from './windows.ts';

/** Marks the buttons that delete. */
const DELETES = '[data-deletes]';

/** A film in fullscreen is left by a click, too. */
const onTop = () => document.fullscreenElement ?? topWindow();

let topAtFirstClick: Element | null = null;

function isStray({ target }: MouseEvent) {
  return onTop() !== topAtFirstClick || (target instanceof Element && target.closest(DELETES) !== null);
}

export function watchDoubleClicks() {
  const onClick = (event: MouseEvent) => {
    if (event.detail <= 1) topAtFirstClick = onTop();
    else if (isStray(event)) {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
  };
  // The press would select the text beneath.
  const onPress = (event: MouseEvent) => event.detail > 1 && isStray(event) && event.preventDefault();
  addEventListener('click', onClick, { capture: true });
  addEventListener('mousedown', onPress, { capture: true });
}
