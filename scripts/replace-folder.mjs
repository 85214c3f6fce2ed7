// Puts a new folder in an old one's place. On Windows a virus scanner holds new files for a moment,
// and a folder with a held file cannot be renamed.
import { rename, rm } from 'node:fs/promises';
import { setTimeout as sleep } from 'node:timers/promises';

const TRIES = 20;
const HELD = ['EPERM', 'EACCES', 'EBUSY'];

/** Throws when the place cannot be taken; the old folder is then still there. */
export async function replaceFolder(fresh, place, { move = rename, pauseMs = 250 } = {}) {
  async function moveWhenFree(from, to) {
    for (let tries = 1; ; tries++) {
      try {
        return await move(from, to);
      } catch (error) {
        if (tries === TRIES || !HELD.includes(error.code)) throw error;
        await sleep(pauseMs);
      }
    }
  }

  const old = `${fresh}.old`;
  try {
    await moveWhenFree(place, old).catch(error => {
      if (error.code !== 'ENOENT') throw error; // the first build finds nothing there
    });
    await moveWhenFree(fresh, place).catch(async error => {
      if (error.code === 'ENOTEMPTY') return; // another start was quicker: its build is as new as ours
      await moveWhenFree(old, place).catch(() => {});
      throw error;
    });
  } catch (error) {
    throw new Error(`${place} could not be replaced (${error.code}). Close what uses it and try again.`);
  } finally {
    for (const left of [fresh, old]) await rm(left, { recursive: true, force: true, maxRetries: 5 });
  }
}
