// What a game scan costs on a full PC. Machines differ, so the measure is what any look at the same folders costs.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { scanLauncherGames } from '../../host/games/installed/scan.ts';
import { createPretendPc, type PretendPc } from '../../platform/standin/pc/index.ts';

const STEAM = 'C:\\Program Files (x86)\\Steam\\steamapps';
const EPIC = 'C:\\ProgramData\\Epic\\EpicGamesLauncher\\Data\\Manifests';

/** Where each kind of game lies, and the record that its launcher keeps. */
const KINDS: {
  /**
   * The counts add up to 2000 games. With ten folders for each game that makes the 20,000 folders
   * which measure checks, so a change here must be carried over to that check and to the label in
   * report.
   */
  count: number;
  folder: string;
  /**
   * Gives one file for each game, as a Windows path and its content. Steam and Epic records lie
   * apart from the game's folder, the others inside it.
   */
  record(title: string, folder: string, at: number): [file: string, content: string];
}[] = [
  {
    count: 700,
    folder: `${STEAM}\\common`,
    // The id starts at 1, and installdir holds the bare title, which is the folder's name below
    // common.
    record: (title, _, at) => [
      `${STEAM}\\appmanifest_${at + 1}.acf`,
      `"AppState"\n{\n\t"appid"\t"${at + 1}"\n\t"name"\t"${title}"\n\t"StateFlags"\t"4"\n\t"installdir"\t"${title}"\n}\n`,
    ],
  },
  {
    count: 300,
    folder: 'D:\\Epic Games',
    record: (title, folder) => [
      `${EPIC}\\${title}.item`,
      JSON.stringify({ DisplayName: title, InstallLocation: folder }),
    ],
  },
  { count: 300, folder: 'D:\\XboxGames', record: (_, folder) => [`${folder}\\Content\\MicrosoftGame.config`, ''] },
  { count: 350, folder: 'C:\\Games', record: (title, folder) => [`${folder}\\${title}.exe`, ''] },
  { count: 350, folder: 'D:\\Games', record: (title, folder) => [`${folder}\\bin\\${title}.exe`, ''] },
];

const INNER_FOLDERS = ['bin', 'Content', 'data', 'engine', 'levels', 'mods', 'music', 'saves', 'shaders'];

/**
 * Creates the folders and records of all kinds and returns the Windows paths of the game folders,
 * each followed by its nine inner ones. For example, D:\Games\Game 4 of 0 becomes D/Games/Game 4
 * of 0 below the PC's folder on disk.
 */
function furnish({ folder: disk, blockingFiles: files }: PretendPc): string[] {
  // By the machine's own paths, which need no search for the right letter case.
  const onDisk = (path: string) => join(disk, ...path.replace(':', '').split('\\'));
  return KINDS.flatMap(({ count, folder, record }, kind) =>
    Array.from({ length: count }, (_, at) => {
      // The kind's index is part of the title, so no two kinds share a title even where the
      // position is the same.
      const title = `Game ${kind} of ${at}`;
      const home = `${folder}\\${title}`;
      const inside = INNER_FOLDERS.map(inner => `${home}\\${inner}`);
      // The home folder gets no call of its own; it comes into being as the parent of these.
      for (const path of inside) files.makeDir(onDisk(path));
      const [file, content] = record(title, home, at);
      // Steam's and Epic's records go to folders that no game's own tree contains, so the parent
      // must exist before the write.
      files.makeDir(dirname(onDisk(file)));
      files.write(onDisk(file), content);
      return [home, ...inside];
    }).flat(),
  );
}

/** How many times as long as listing the folders once. */
async function measure(): Promise<number> {
  const pc = createPretendPc({ folder: mkdtempSync(join(tmpdir(), 'game-scan-')) });
  try {
    const folders = furnish(pc);
    const started = performance.now();
    for (const folder of folders) pc.blockingFiles.list(folder);
    const listed = performance.now();
    const { games } = await scanLauncherGames(pc);
    const scanned = performance.now();
    // A scan that misses games would look fast, so a wrong total ends the run instead of giving a
    // ratio.
    if (games.length !== 2000 || folders.length !== 20_000)
      throw new Error(`${games.length} games, ${folders.length} folders`);
    // If listing takes 400 ms and the scan 1000 ms, the result is 2.5.
    return (scanned - listed) / (listed - started);
  } finally {
    rmSync(pc.folder, { recursive: true, force: true });
  }
}

export async function report(): Promise<[what: string, value: string][]> {
  // The three runs go one after another, each on a PC of its own, and the middle ratio counts, so
  // one disturbed run does not decide the figure.
  const ratios = [await measure(), await measure(), await measure()].sort((a, b) => a - b);
  return [['scan 2,000 games in 20,000 folders (aim: under 3)', `${ratios[1]?.toFixed(1)} listings`]];
}
