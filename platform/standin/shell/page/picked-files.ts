// A picked file says where it lies, as in the real window shell. The engine tells only the host,
// so the page hears of the pick once the host has answered.
import type { PageDoor } from '../wire.ts';
import type { Tell } from './start.ts';

export function locatePickedFiles(tell: Tell): Pick<PageDoor, 'folderPicker' | 'pickedFiles' | 'locatePicked'> {
  const paths = new WeakMap<File, string>();
  let picked: { input: HTMLInputElement; files: File[] } | undefined;

  Object.defineProperty(File.prototype, 'path', {
    get() {
      return paths.get(this) ?? '';
    },
  });
  const hold = (event: Event) => {
    const input = event.target;
    if (!(input instanceof HTMLInputElement) || input.type !== 'file') return;
    const files = [...(input.files ?? [])];
    if (files.every(file => paths.has(file))) return;
    event.stopImmediatePropagation();
    picked = { input, files };
    if (event.type === 'change') tell({ kind: 'picked' });
  };
  for (const type of ['input', 'change']) addEventListener(type, hold, { capture: true });

  // The engine's own folder picker knows nothing of the pretend PC's drives, so that PC's picker answers.
  let folderPicker: HTMLInputElement | undefined;
  addEventListener('click', event => {
    const input = event.target;
    if (!(input instanceof HTMLInputElement) || !input.webkitdirectory || event.defaultPrevented) return;
    event.preventDefault();
    folderPicker = input;
    tell({ kind: 'pickFolder' });
  });

  return {
    folderPicker: () => folderPicker,
    pickedFiles: () => picked?.files ?? [],
    locatePicked(found) {
      picked?.files.forEach((file, index) => {
        paths.set(file, found[index] ?? '');
      });
      for (const type of ['input', 'change']) picked?.input.dispatchEvent(new Event(type, { bubbles: true }));
    },
  };
}
