// What the tests of the Settings window share.
import type { Page } from 'puppeteer-core';

/** Presses a control whether or not it shows. */
export const press = (page: Page, selector: string) =>
  page.$eval(selector, control => (control as HTMLElement).click());

export const isShown = (page: Page, selector: string) =>
  page.$eval(selector, element => element.checkVisibility({ visibilityProperty: true }));

export async function openTab(page: Page, tab: string) {
  await press(page, '#btn-settings');
  await press(page, `[data-set-tab="${tab}"]`);
}

/** Moves the page's clock on; its timers keep their own pace. */
export const passTime = (page: Page, ms: number) =>
  page.evaluate(passed => {
    const now = Date.now;
    Date.now = () => now() + passed;
  }, ms);

/** Storage with which the first-run wizard stays away. */
export const SET_UP = { 'zolvarin-setup-done-v1': '1' };
