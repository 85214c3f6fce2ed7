// Fullscreen or a window: the user's choice, kept where the host can read it before any page exists.

import { messageOf } from '../../common/words.ts';
import { joinPath } from '../../platform/paths.ts';
import type { Platform } from '../../platform/platform.ts';
import { replaceText } from '../../platform/replace-file.ts';

export type WindowMode = ReturnType<typeof createWindowMode>;

export function createWindowMode({ app, blockingFiles }: Platform) {
  const file = () => joinPath(app.profileDir(), 'window-mode.json');

  return {
    /** Fullscreen unless the file clearly says otherwise. */
    readFullscreenPref(): boolean {
      try {
        const { fullscreen } = JSON.parse(blockingFiles.readText(file()));
        return typeof fullscreen === 'boolean' ? fullscreen : true;
      } catch {
        return true;
      }
    },
    /** A failure costs the choice at the next start, nothing now. */
    writeFullscreenPref(fullscreen: boolean) {
      try {
        replaceText(blockingFiles, file(), JSON.stringify({ fullscreen }));
      } catch (error) {
        console.warn(`[brisvalegamehub] the window mode could not be saved: ${messageOf(error)}`);
      }
    },
  };
}
