// Decodes pictures in a page that nobody sees; it goes when no picture has come for a while.
import type { CDPSession } from 'puppeteer-core';
import type { DecodedImage } from '../../platform.ts';

const IDLE_MS = 10_000;

/** Runs in the page. */
const DECODE = `async function (encoded) {
  const bytes = Uint8Array.from(atob(encoded), letter => letter.charCodeAt(0));
  const picture = await createImageBitmap(new Blob([bytes]));
  const { width, height } = picture;
  const context = new OffscreenCanvas(width, height).getContext('2d');
  context.drawImage(picture, 0, 0);
  const reader = new FileReader();
  const read = new Promise(resolve => reader.addEventListener('load', resolve));
  reader.readAsDataURL(new Blob([context.getImageData(0, 0, width, height).data]));
  await read;
  return { width, height, pixels: reader.result.slice(reader.result.indexOf(',') + 1) };
}`;

export function createImageDecoder(openPage: () => Promise<CDPSession>) {
  let page: Promise<CDPSession> | undefined;
  let idle: NodeJS.Timeout | undefined;
  let decoding = 0;

  function closePage() {
    const closing = page;
    page = undefined;
    closing?.then(session => session.send('Page.close')).catch(() => {}); // the hub ends
  }

  return async (bytes: Uint8Array): Promise<DecodedImage> => {
    if (!bytes.length) return { width: 0, height: 0, pixels: new Uint8Array() };
    clearTimeout(idle);
    decoding += 1;
    page ??= openPage();
    try {
      const session = await page;
      const encoded = JSON.stringify(Buffer.from(bytes).toString('base64'));
      const { result, exceptionDetails } = await session.send('Runtime.evaluate', {
        expression: `(${DECODE})(${encoded})`,
        awaitPromise: true,
        returnByValue: true,
      });
      if (exceptionDetails) throw new Error('The picture cannot be read.');
      return { ...result.value, pixels: Buffer.from(result.value.pixels, 'base64') };
    } finally {
      decoding -= 1;
      if (decoding === 0) idle = setTimeout(closePage, IDLE_MS).unref();
    }
  };
}
