// Apps of the Microsoft Store. Nobody may list the folder that holds them, so the Start menu is asked.
import type { AppRecord } from '../../../bridge/games.ts';
import type { StoreAppDiagnostics } from '../../../bridge/scans.ts';
import { nameIdentity, titleCaseName } from '../../../common/names.ts';
import { winBase, winDirname } from '../../../common/paths.ts';
import { storeLink } from '../../../common/store-apps.ts';
import { MIB } from '../../../common/units.ts';
import { powerShellArgs } from '../../../platform/powershell.ts';
import { XBOX_MARKER } from '../installed/xbox.ts';
import { LAUNCHERS } from '../launch/catalog.ts';
import { type Folder, folderAt, type Machine, readText } from '../pc/machine.ts';
import { isRegistryNonApp } from './filters.ts';
import { leaveOut } from './left-out.ts';

/** Prints an item of the Start menu a line: its name, its id, and the folder of its package, with tabs between. */
const START_MENU = `$ErrorActionPreference = 'SilentlyContinue'
$folders = @{}
foreach ($package in Get-AppxPackage) { $folders[$package.PackageFamilyName] = $package.InstallLocation }
foreach ($app in Get-StartApps) {
  $app.Name, $app.AppID, $folders[($app.AppID -split '!')[0]] -join [char]9
}`;

/** "Name_publisher!App": the other items are paths and words. */
const STORE_ID = /^([\w.-]+)_([a-z0-9]{13})!([\w.-]+)$/i;

/** By package identity. Windows names them in its own language. */
const STORE_APP_NAMES: ReadonlyMap<string, string> = new Map([
  ['microsoft.windowscommunicationsapps', 'Windows Mail'],
  ['microsoft.zunemusic', 'Windows Media Player'],
  ['microsoft.zunevideo', 'Movies & TV'],
  ['microsoft.windows.photos', 'Photos'],
  ['microsoft.windowsstore', 'Microsoft Store'],
  ['microsoft.windowscalculator', 'Calculator'],
  ['microsoft.windowsalarms', 'Clock'],
  ['microsoft.windowsmaps', 'Maps'],
  ['microsoft.xboxapp', 'Xbox'],
  ['microsoft.gamingapp', 'Xbox'],
  ['microsoft.microsoftstickynotes', 'Sticky Notes'],
  ['microsoft.paint', 'Paint'],
  ['microsoft.windowsnotepad', 'Notepad'],
  ['microsoft.screensketch', 'Snipping Tool'],
  ['microsoft.windows.camera', 'Camera'],
  ['microsoft.windowscamera', 'Camera'],
]);

/** Such as the Xbox app: it comes with the launchers. */
const isLauncher = (appId: string) => LAUNCHERS.some(({ aumid }) => aumid === appId);

/** Who publishes Windows' own parts, such as its settings. */
const WINDOWS_ITSELF = 'cw5n1h2txyewy';

/** What comes with Windows and is no reason to open the hub, beside all that is named after Windows. */
const SMALL_TOOLS: ReadonlySet<string> = new Set(
  (
    'microsoft.gethelp microsoft.getstarted microsoft.people microsoft.yourphone microsoft.sechealthui ' +
    'microsoft.bingweather microsoft.bingnews microsoft.bingsearch microsoft.startexperiencesapp ' +
    'microsoft.microsoftofficehub microsoft.mixedreality.portal microsoft.powerautomatedesktop ' +
    'microsoft.xboxgamingoverlay microsoft.edge.gameassist microsoft.549981c3f5f10 ' +
    'microsoftcorporationii.quickassist microsoftcorporationii.microsoftfamily'
  ).split(' '),
);

const isWindowsTool = (identity: string, publisher: string) =>
  !STORE_APP_NAMES.has(identity) &&
  (publisher === WINDOWS_ITSELF || identity.startsWith('microsoft.windows') || SMALL_TOOLS.has(identity));

/** Mail and calendar come in one package. */
const knownName = (identity: string, id: string) =>
  identity === 'microsoft.windowscommunicationsapps' && /calendar/i.test(id)
    ? 'Windows Calendar'
    : STORE_APP_NAMES.get(identity);

/**
 * The picture file that stands for an app; "" when there is none. Its manifest names "Logo.png", and there lie
 * "Logo.scale-200.png" and the like: one for each size, and more for high contrast and light taskbars.
 */
function pictureOf(machine: Machine, folder: Folder, id: string): string {
  const manifest = readText(machine, folder.pathOf('AppxManifest.xml')) ?? '';
  const app = manifest.split(/<Application\b/).find(part => part.includes(`Id="${id}"`)) ?? '';
  const [, logo = ''] = /Square44x44Logo="([^"]+)\.png"/i.exec(app) ?? [];
  if (!logo) return '';
  const assets = folderAt(machine, winDirname(folder.pathOf(logo)));
  const start = `${winBase(logo).toLowerCase()}.`;
  const [largest] = assets
    .entries()
    .map(({ name }) => name)
    .filter(name => name.toLowerCase().startsWith(start) && !/contrast-|lightunplated/i.test(name))
    .toSorted((one, other) => assets.sizeOf(other) - assets.sizeOf(one));
  return largest ? assets.pathOf(largest) : '';
}

export async function scanStoreApps(
  machine: Machine,
): Promise<{ apps: AppRecord[]; diagnostics: StoreAppDiagnostics }> {
  const limits = { timeoutMs: 20_000, maxBytes: MIB };
  const { stdout, error } = await machine.commands.run('powershell.exe', powerShellArgs(START_MENU), limits);
  const items = stdout.split(/\r?\n/).filter(line => line.includes('\t'));
  const found = items.flatMap(line => {
    const [shown = '', appId = '', folder = ''] = line.split('\t');
    const [, identity = '', publisher = '', id = ''] = STORE_ID.exec(appId) ?? [];
    return identity ? [{ shown, appId, folder, identity: identity.toLowerCase(), publisher, id }] : [];
  });
  const diagnostics: StoreAppDiagnostics = {
    dir: 'shell:AppsFolder',
    dirsSeen: found.length,
    filtered: {},
    filteredNames: {},
    // No Start menu is empty.
    unreadable: items.length === 0,
    unreadableError: items.length === 0 ? error : '',
  };
  const apps = new Map<string, AppRecord>();
  for (const { shown, appId, folder, identity, publisher, id } of found) {
    const name = knownName(identity, id) ?? titleCaseName(shown);
    const place = folderAt(machine, folder);
    if (!name) leaveOut(diagnostics, 'noName', appId);
    else if (isWindowsTool(identity, publisher) || isRegistryNonApp(name)) leaveOut(diagnostics, 'generic', name);
    // The game scan finds it.
    else if (folder && place.holds(XBOX_MARKER)) leaveOut(diagnostics, 'games', name);
    else if (apps.has(nameIdentity(name)) || isLauncher(appId)) leaveOut(diagnostics, 'duplicate', name);
    else {
      const picture = folder && pictureOf(machine, place, id);
      const app: AppRecord = { name, installDir: folder, exe: '', url: storeLink(appId), source: 'store-app' };
      apps.set(nameIdentity(name), picture ? { ...app, picture } : app);
    }
  }
  return { apps: [...apps.values()], diagnostics };
}
