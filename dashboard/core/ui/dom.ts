// Builds elements without searching the page for them again. Text goes in as text, never as markup.

type Child = Node | string | null | undefined | false;

type Listeners = { [Name in keyof HTMLElementEventMap as `on${Name}`]?: (event: HTMLElementEventMap[Name]) => unknown };

type Properties<Kind> = {
  [Name in keyof Kind as NonNullable<Kind[Name]> extends string | number | boolean ? Name : never]?:
    | Kind[Name]
    | null
    | false;
};

export type ElementProps<Kind = HTMLElement> = Properties<Kind> &
  Listeners & { [attribute: `${string}-${string}`]: string | number | boolean | null | undefined };

/** `on…` functions become listeners, names with a hyphen attributes, all others properties. */
export function el<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  props: ElementProps<HTMLElementTagNameMap[Tag]> = {} as ElementProps<HTMLElementTagNameMap[Tag]>,
  ...children: Child[]
): HTMLElementTagNameMap[Tag] {
  const element = document.createElement(tag);
  for (const [name, value] of Object.entries(props)) {
    if (value === undefined || value === null || value === false) continue;
    if (name.startsWith('on') && typeof value === 'function') {
      element.addEventListener(name.slice(2).toLowerCase(), value as EventListener);
    } else if (name.includes('-') || name === 'role') {
      element.setAttribute(name, String(value));
    } else {
      (element as unknown as Record<string, unknown>)[name] = value;
    }
  }
  element.append(...children.filter(child => child !== null && child !== undefined && child !== false));
  return element;
}

export const bold = (text: string) => el('b', {}, text);

/** An element of the page's own markup; its absence is a mistake in the markup. */
export function byId<Kind extends HTMLElement = HTMLElement>(id: string): Kind {
  const element = document.getElementById(id);
  if (!element) throw new Error(`The page has no element "${id}".`);
  return element as Kind;
}

/** How many of the window's pixels one pixel of this element takes; "Large" text makes them more than one. */
export const zoomOf = (element: Element) => (element as { currentCSSZoom?: number }).currentCSSZoom ?? 1;

/** Shows a saved value; a field that the user is typing in is left alone. */
export function fillField(field: HTMLInputElement, saved: string) {
  if (document.activeElement !== field) field.value = saved;
}

/** Writes the text of an element of the page's markup; the same text again costs no layout. */
export function setText(id: string, text: string) {
  const element = byId(id);
  if (element.textContent !== text) element.textContent = text;
}
