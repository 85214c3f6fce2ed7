// Games of Epic's two launchers, which keep different records of them.
import { HOME, type PretendPc } from '../index.ts';
import { install, noteUninstall, type ProgramRequest, UNINSTALL_USER, write } from './program.ts';

interface EpicGame extends ProgramRequest {
  /** Epic's own name for it, as in its launch link. */
  appName: string;
  /** More of the manifest, such as `AppCategories`. */
  manifest?: Record<string, unknown>;
}

const idsOf = (appName: string) => [`${appName.toLowerCase()}ns`, `${appName.toLowerCase()}item`, appName] as const;

/** What both launchers do alike. */
function installAndLink(pc: PretendPc, usualFolder: string, { appName, ...game }: EpicGame) {
  const installed = install(pc, usualFolder, { needs: { launcher: true }, ...game });
  const program = installed.exe.slice(installed.folder.length + 1).replaceAll('\\', '/');
  // The launcher opens for a link with the name alone, and starts nothing.
  pc.link(`com.epicgames.launcher://apps/${idsOf(appName).join('%3A')}`, installed.exe);
  return { installed, program };
}

export function installEpicGame(pc: PretendPc, { manifest = {}, ...game }: EpicGame) {
  const { installed, program } = installAndLink(pc, 'C:\\Program Files\\Epic Games', game);
  const [CatalogNamespace, CatalogItemId, AppName] = idsOf(game.appName);
  write(
    pc,
    `C:\\ProgramData\\Epic\\EpicGamesLauncher\\Data\\Manifests\\${AppName.toUpperCase()}.item`,
    JSON.stringify(
      {
        FormatVersion: 0,
        bIsIncompleteInstall: false,
        LaunchExecutable: program,
        DisplayName: game.name,
        InstallLocation: installed.folder.replace(/\\(?=[^\\]*$)/, '/'),
        AppName,
        CatalogNamespace,
        CatalogItemId,
        AppCategories: ['public', 'games', 'applications'],
        TechnicalType: 'games,applications',
        ...manifest,
      },
      null,
      '\t',
    ),
  );
  return installed;
}

/** One change: the new launcher adds a line for each, and the last one about an installation counts. */
export function noteInEpicJournal(pc: PretendPc, change: Record<string, unknown>) {
  const journal = `${pc.env.LOCALAPPDATA}\\com.epicgames.eglv2\\installations.jsonl`;
  const known = pc.blockingFiles.exists(journal) ? pc.blockingFiles.readText(journal) : '{"version":1,"entries":0}\n';
  write(pc, journal, `${known}${JSON.stringify({ ...change, writtenAt: '2026-10-14T15:22:55Z' })}\n`);
}

/** By the new launcher, which writes no manifest and names the game only among the user's installed programs. */
export function installEpicPreviewGame(
  pc: PretendPc,
  { isUpdating, ...game }: Omit<EpicGame, 'manifest'> & { isUpdating?: boolean },
) {
  const { installed, program } = installAndLink(pc, `${HOME}\\Epic Games`, game);
  const [namespace, itemId, artifactId] = idsOf(game.appName);
  const installationId = `${artifactId.toUpperCase()}1`;
  const place = { dir: installed.folder, platform: 'Windows', namespace, launchCommand: '' };
  const itself = { installationId, ...place, itemId, artifactId, launchExecutable: program };
  noteInEpicJournal(pc, { ...itself, complete: false, pendingVersion: '1.0.2' });
  noteInEpicJournal(pc, { ...itself, complete: true, version: '1.0.2' });
  if (isUpdating) noteInEpicJournal(pc, { ...itself, complete: false, version: '1.0.2', pendingVersion: '1.0.3' });
  const addOn = { installationId: `${installationId}A`, itemId: `${itemId}a`, artifactId: `${artifactId}A` };
  noteInEpicJournal(pc, {
    ...place,
    ...addOn,
    complete: true,
    launchExecutable: '',
    parentInstallationId: installationId,
  });
  const row = {
    DisplayName: game.name,
    DisplayIcon: `${installed.exe},0`,
    InstallLocation: installed.folder,
    EpicAppId: [namespace, itemId, artifactId].join(':'),
  };
  noteUninstall(pc, `EpicGames-${artifactId}`, row, UNINSTALL_USER);
  return installed;
}
