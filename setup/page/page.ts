// What both Setup pages work with: their host, and their own elements.
import type { SetupApi } from '../../bridge/setup.ts';

/** Empty when the page is opened without a host. */
export const setupApi = (window as { setupApi?: Partial<SetupApi> }).setupApi ?? {};

/** A request that fails, or that no host offers, answers nothing. */
export const answerOf = async <Answer>(request: Promise<Answer> | undefined) => request?.catch(() => undefined);

export const byId = <Kind extends HTMLElement = HTMLElement>(id: string) => document.getElementById(id) as Kind;

export const show = (element: HTMLElement, isShown = true) => void element.classList.toggle('hidden', !isShown);

/** A line without a text takes no room. */
export function showLine(line: HTMLElement, text = '') {
  line.textContent = text;
  show(line, Boolean(text));
}
