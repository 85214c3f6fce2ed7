// What the current press began on. A drag that starts inside a window and ends beside it is no wish to close it.

let press: Event | null = null;

export const pressed = () => (press?.target instanceof Element ? press.target : null);

export const pressBeganIn = (element: Element | null) => Boolean(element?.contains(pressed()) && pressed());

/** Closes a window when a click lands on the space around it and was pressed there too. */
export function dismissOnScrim(scrim: HTMLElement | null, close: () => void) {
  scrim?.addEventListener('click', ({ clientX, clientY }) => {
    // After a drag out of the space around it, the click still names the scrim: what lies under the pointer tells.
    if (pressed() === scrim && document.elementFromPoint(clientX, clientY) === scrim) close();
  });
}

export function watchPresses() {
  addEventListener(
    'pointerdown',
    event => {
      press = event;
    },
    { capture: true, passive: true },
  );
  // A click that code makes has no press of its own, so each press counts for one click only.
  addEventListener(
    'click',
    () => {
      const ended = press;
      setTimeout(() => {
        if (press === ended) press = null;
      });
    },
    { capture: true, passive: true },
  );
}
