// What the Library's page tests share.
import type { Page } from 'puppeteer-core';

export { isSeen, stored, textOf, typedIn } from '../../tests/reading.ts';

/** Chooses a file that `make` makes in the page. */
export async function choose(page: Page, picker: string, make: () => Promise<File>) {
  // The file stays in the page and is passed on as a handle, because a File cannot travel through
  // JSON.
  const file = await page.evaluateHandle(make);
  await page.$eval(
    picker,
    (field, chosen) => {
      // A file input takes its files as a FileList, which a script can get from a DataTransfer.
      const transfer = new DataTransfer();
      transfer.items.add(chosen as File);
      (field as HTMLInputElement).files = transfer.files;
      // Setting `files` from code fires no change event.
      field.dispatchEvent(new Event('change', { bubbles: true }));
    },
    file,
  );
}

/**
 * Answers for example "256×128 image/jpeg"; the type is read from the data: address itself.
 */
export const sizeOf = (page: Page, address: string) =>
  page.evaluate(async src => {
    const image = Object.assign(new Image(), { src });
    await image.decode();
    return `${image.width}×${image.height} ${/^data:([^;]+)/.exec(src)?.[1]}`;
  }, address);
