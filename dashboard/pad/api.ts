// What the rest of the page may ask of the controller layer.
import { feature } from '../core/feature.ts';

export const pad = feature<{
  /** Whether the controller layer is on: its cursor shows and the page root carries `pad-mode`. */
  padOn(): boolean;
  padTiltHostEl(): HTMLElement | null;
  padFocusTo(element: HTMLElement): void;
  /** True while the controller's own scroll moves this element. */
  padScrolls(scroller: HTMLElement): boolean;
  /** A key that the page did not hear itself has acted on it: the controller's button for it is the same press. */
  noteKey(key: string): void;
  startWatching(): void;
}>('pad');
