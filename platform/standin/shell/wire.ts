// What the stand-in's page scripts and its host side say to each other.
import type { PageApiName } from '../../../bridge/page.ts';
import type { WantedWindow } from '../../platform.ts';

export interface Point {
  x: number;
  y: number;
}

/** Given to the scripts that stand in the page before its own. */
export interface PageSettings {
  /** Only the page at this address, without query and fragment, gets the object. */
  home: string;
  api: PageApiName | null;
  guestViews: boolean;
  /** Known to these scripts alone: whoever shows it is the page itself. */
  token: string;
}

/** One text over the binding `BINDING`; `at` is where the pointer was last seen on the screen. */
export type PageMessage = { token: string; at: Point | null } & (
  | { kind: 'hello' }
  | { kind: 'request'; id: number; name: string; sent: unknown }
  | { kind: 'notice'; name: string }
  /** The user turned to this window. */
  | { kind: 'focused' }
  /** The user has picked files; the page waits to learn where they lie. */
  | { kind: 'picked' }
  /** The page opened a folder picker. */
  | { kind: 'pickFolder' }
  /** The key may be held by the host for the whole system. */
  | { kind: 'escape' }
  | { kind: 'resized' }
  | { kind: 'historyKey'; direction: 'back' | 'forward' }
  /** A link that is not for the web. */
  | { kind: 'link'; url: string }
);

export interface ReadRequest {
  token: string;
  at: Point | null;
  sent: unknown;
}

export const BINDING = '__shell';
/** The page waits for an answer from here; no such host exists. */
export const READS = 'https://bridge.invalid/';
/** A page in a guest view asks here, and waits, before it opens a window or starts a program. */
export const WISHES = 'https://guest.invalid/';
/** `fetch` and `XMLHttpRequest` refuse schemes the engine does not know, so they ask here instead. */
export const PINS = 'https://pinasset.invalid/';

/** What the page scripts offer to the host side, under `Symbol.for(BINDING)`. */
export interface PageDoor {
  answer(id: number, error: string | null, value: unknown): void;
  push(name: string, payload: unknown): void;
  /** Another window of the pretend PC came to the front, or this one again. */
  focus(focused: boolean): void;
  /** The input that waits for a folder. */
  folderPicker(): unknown;
  pickedFiles(): unknown[];
  locatePicked(paths: string[]): void;
  guest(frameName: string, event: string, state: GuestState): void;
  /** Back or forward in the guest view that has the focus; nothing on the page itself. */
  stepGuest(direction: 'back' | 'forward'): void;
}

export type GuestWish = Omit<WantedWindow, 'pageUrl'> | { url: string; isClicked: boolean };

export interface GuestState {
  url: string;
  back: boolean;
  forward: boolean;
}

/** What the video site's frame tells its player once it is there. */
export interface EmbedNews {
  from: 'video-embed';
  id: string;
  seconds: number;
  error?: number;
  /** The state that the player stays in, however often it is told to play. */
  stuckIn?: number;
}
