// What the tests of news share: announcements, and image elements whose pictures a test decides.
import type { NewsItem } from '../../bridge/host.ts';
import { pretendElement } from '../core/testing.ts';

export const itemOf = (u: string, more: Partial<NewsItem> = {}): NewsItem => ({
  t: u,
  u,
  d: 0,
  s: '',
  c: '',
  img: '',
  ...more,
});

const SIZES: Record<string, [number, number]> = { wide: [460, 215], tall: [600, 900], tiny: [128, 72] };

/** An address tells its fate by its first word: wide, tall and tiny load after 10 ms, dead fails then, others hang. */
export class PretendImage {
  static asked: string[] = [];
  shown: string[] = [];
  isConnected = true;
  complete = true;
  naturalWidth = 0;
  naturalHeight = 0;
  loading = 'eager';
  onload: (() => void) | null = null;
  onerror: (() => void) | null = null;
  classList = pretendElement().classList;

  get isHidden() {
    return this.classList.contains('hidden');
  }

  get src() {
    return this.shown.at(-1) ?? '';
  }

  set src(url: string) {
    const turn = this.shown.push(url);
    PretendImage.asked.push(url);
    this.complete = false;
    const fate = url.slice(0, 4);
    const size = SIZES[fate];
    if (!size && fate !== 'dead') return;
    setTimeout(() => {
      if (turn !== this.shown.length) return;
      this.complete = true;
      [this.naturalWidth, this.naturalHeight] = size ?? [0, 0];
      (size ? this.onload : this.onerror)?.();
    }, 10);
  }
}

export const pretendImage = () => new PretendImage() as PretendImage & HTMLImageElement;

/** In small steps, so that timers set on the way run too. */
export async function pass(clock: { tick(ms: number): void }, ms: number) {
  for (let passed = 0; passed < ms; passed += 10) {
    clock.tick(10);
    await Promise.resolve();
  }
}
