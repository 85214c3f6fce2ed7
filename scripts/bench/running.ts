// How long the host thinks about which of the page's entries run, every four seconds of the hub's life.
import { normWinPath } from '../../common/paths.ts';
import { matchWinProcs, type ProcessRow } from '../../host/games/running/matching.ts';

export const name = 'match 400 processes against 3,000 library entries';

const games = Array.from({ length: 1500 }, (_, index) => `D:\\Games\\Game ${index}`);
const apps = Array.from({ length: 1500 }, (_, index) => {
  const folder = `C:\\Users\\Player\\AppData\\Local\\App${index}`;
  return { exe: `${folder}\\Update.exe`, dir: `${folder}\\app-1.0.${index}`, title: `App ${index}` };
});

/** A few games and apps run among many programs that belong to nobody. */
const processes = Array.from({ length: 400 }, (_, index): ProcessRow => {
  const name = index % 20 ? `Service${index}.exe` : `App${index}.exe`;
  const folder = index % 20 ? `C:\\Windows\\System32\\drivers\\${index}` : `${apps[index]?.dir}-new`;
  return { pid: index + 5, path: index % 7 ? `${folder}\\${name}` : '', name };
});

/** One answer, in ms. */
export async function measure(): Promise<number> {
  const started = performance.now();
  const exes = new Set([...apps.map(({ exe }) => exe), ...games.map(folder => `${folder}\\Game.exe`)].map(normWinPath));
  const matches = matchWinProcs(processes, exes, games.map(normWinPath), apps);
  const took = performance.now() - started;
  if (!matches.length) throw new Error('No process matched.');
  return took;
}
