// Loads a library into the page when it is first needed.
import { el } from '../core/ui/dom.ts';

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
