// A guest view's focus belongs to the page around it, whichever shell runs.

interface PageDocument {
  activeElement: { closest(selector: string): unknown } | null;
  hasFocus(): boolean;
}

/**
 * The engine says that a page has no focus while a guest view in it does, even as the window in front.
 * Runs in the page. It is sent there as text, so it may use nothing from around it.
 */
export function countGuestFocus(isWindowFocused: () => boolean) {
  const { document } = globalThis as unknown as { document: PageDocument };
  const hasOwnFocus = document.hasFocus.bind(document);
  document.hasFocus = () => hasOwnFocus() || (Boolean(document.activeElement?.closest('webview')) && isWindowFocused());
}
