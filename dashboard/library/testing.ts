// What the Library's page tests share.
import type { Page } from 'puppeteer-core';

export const textOf = (page: Page, selector: string) => page.$eval(selector, element => element.textContent ?? '');
export const typedIn = (page: Page, selector: string) =>
  page.$eval(selector, field => (field as HTMLInputElement).value);
export const isSeen = (page: Page, selector: string) => page.$eval(selector, element => element.checkVisibility());
/** What page storage holds; an empty list for nothing. */
export const stored = (page: Page, key: string) =>
  page.evaluate(name => JSON.parse(localStorage.getItem(`zolvarin-${name}-v1`) ?? '[]'), key);

/** Chooses a file that `make` makes in the page. */
export async function choose(page: Page, picker: string, make: () => Promise<File>) {
  const file = await page.evaluateHandle(make);
  await page.$eval(
    picker,
    (field, chosen) => {
      const transfer = new DataTransfer();
      transfer.items.add(chosen as File);
      (field as HTMLInputElement).files = transfer.files;
      field.dispatchEvent(new Event('change', { bubbles: true }));
    },
    file,
  );
}

export const sizeOf = (page: Page, address: string) =>
  page.evaluate(async src => {
    const image = Object.assign(new Image(), { src });
    await image.decode();
    return `${image.width}×${image.height} ${/^data:([^;]+)/.exec(src)?.[1]}`;
  }, address);
