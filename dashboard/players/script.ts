// Loads a library into the page when it is first needed.
import { el } from '../core/ui/dom.ts';
import { pageClock } from './clock.ts';

/** Answers whether the script ran. Its element is of no use afterwards and goes. */
export function loadScript(src: string): Promise<boolean> {
  return new Promise(resolve => {
    const end = (hasRun: boolean) => () => {
      script.remove();
      resolve(hasRun);
    };
    const script: HTMLScriptElement = el('script', { src, onload: end(true), onerror: end(false) });
    document.head.append(script);
  });
}

/** Whoever waits longer than the limit goes on without the library; it is there for the next who asks. */
export function libraryLoader<Library>(
  find: () => Library | undefined,
  load: () => Promise<unknown>,
  limitMs: number,
  clock = pageClock,
) {
  let loading: Promise<unknown> | undefined;
  return async function loadLibrary(): Promise<Library | undefined> {
    if (find()) return find();
    loading ??= load().finally(() => {
      loading = undefined;
    });
    const limit = new Promise<void>(resolve => clock.after(limitMs, resolve));
    await Promise.race([loading, limit]);
    return find();
  };
}
