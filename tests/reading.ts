// Reads what a page under test shows, stores and logs.
import type { Page } from 'puppeteer-core';

export const textOf = (page: Page, selector: string) => page.$eval(selector, element => element.textContent ?? '');
export const typedIn = (page: Page, selector: string) =>
  page.$eval(selector, field => (field as HTMLInputElement).value);
export const isSeen = (page: Page, selector: string) => page.$eval(selector, element => element.checkVisibility());
/** What page storage holds; an empty list for nothing. */
export const stored = (page: Page, key: string) =>
  page.evaluate(name => JSON.parse(localStorage.getItem(`zolvarin-${name}-v1`) ?? '[]'), key);
/** Waits until an element's text begins so. */
export const showing = (page: Page, selector: string, start: string) =>
  page.waitForFunction((at, text) => document.querySelector(at)?.textContent?.startsWith(text), {}, selector, start);
/** The page's log lines that contain the words. */
export const logged = async (page: Page, words = '') =>
  ((await page.evaluate('__playbackDiag()')) as string[]).filter(line => line.includes(words));
