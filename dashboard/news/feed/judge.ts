// Tells a loaded picture that is fit for a news card from spacers, icons, flat placeholders and portraits.
import { attempt } from '../../../common/attempt.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { isWideNewsUrl } from './candidates.ts';

const SAMPLE = { width: 16, height: 9 };
const LEAST_SPREAD = 8;

const isTinyNewsImage = (image: HTMLImageElement) => image.naturalWidth < 200 || image.naturalHeight < 100;

export const isPortraitNewsImage = ({ naturalWidth, naturalHeight }: HTMLImageElement) =>
  naturalWidth > 0 && naturalHeight > 1.05 * naturalWidth;

/** Whether red, green and blue each stay close to their average. */
export function isOneColour(pixels: Uint8ClampedArray): boolean {
  return [0, 1, 2].every(channel => {
    const values = pixels.filter((_, at) => at % 4 === channel);
    const average = values.reduce((sum, value) => sum + value, 0) / values.length;
    return values.every(value => Math.abs(value - average) < LEAST_SPREAD);
  });
}

/** Undefined when the pixels cannot be read. */
const isSolidColorImage = (image: HTMLImageElement) =>
  attempt(() => {
    // Another origin's pixels are never handed out; drawing the picture first would only hold the page up.
    const { origin, protocol } = new URL(image.src);
    if (protocol !== 'data:' && origin !== location.origin) return undefined;
    const context = new OffscreenCanvas(SAMPLE.width, SAMPLE.height).getContext('2d', { willReadFrequently: true });
    if (!context) return undefined;
    context.drawImage(image, 0, 0, SAMPLE.width, SAMPLE.height);
    return isOneColour(context.getImageData(0, 0, SAMPLE.width, SAMPLE.height).data);
  });

/** Unfit for any place, whatever its shape. */
export const isWorthless = (image: HTMLImageElement) => isTinyNewsImage(image) || isSolidColorImage(image) === true;

export const hasWideAfter = (urls: string[], index: number, game: LibraryGame | null) =>
  urls.slice(index + 1).some(url => isWideNewsUrl(url, game));

/** `image` shows `urls[index]`. A portrait is passed over while something wide may still come. */
export const newsImgRejected = (
  image: HTMLImageElement,
  urls: string[],
  index: number,
  game: LibraryGame | null,
  wideOnly = false,
) => isWorthless(image) || (isPortraitNewsImage(image) && (wideOnly || hasWideAfter(urls, index, game)));
