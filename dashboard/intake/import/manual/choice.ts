// "Add manually" asks how: by scanning a whole folder into a results list, or by filling in one program's form.

import { counted } from '../../../../common/words.ts';
import { askHost } from '../../../core/desktop.ts';
import { byId } from '../../../core/ui/dom.ts';
import { dismissOnScrim } from '../../../core/ui/scrim.ts';
import { hideWindow, showWindow } from '../../../core/ui/windows.ts';
import { library } from '../../../library/api.ts';
import { NO_PAGE, WIZARD_IDS, wizard } from '../../wizard/place.ts';
import { appImportActiveScope, appList } from '../apps/import.ts';
import { renderImportResults } from '../games/list.ts';
import { importScope, updateImportStatus } from '../scope.ts';
import { folderScanFromFiles, nameSteamGames, type PickedFile, pickedFolderName } from './folder-scan.ts';

const KINDS = {
  game: { heading: 'Add a game manually', card: 'import', sought: 'games' },
  app: { heading: 'Add an app manually', card: 'app-import', sought: 'games or apps' },
} as const;

let manualAddKind: keyof typeof KINDS = 'game';

const dialog = () => byId('manual-choice-modal');

export function openManualAddChoice(kind: keyof typeof KINDS) {
  manualAddKind = kind;
  byId('manual-choice-h').textContent = KINDS[kind].heading;
  byId('manual-choice-desc').textContent =
    `How do you want to add it? Scanning a folder lists every exe inside it so you can pick the ${kind}s to add.`;
  showWindow(dialog());
}

export const closeManualAddChoice = () => hideWindow(dialog());

/** Only the host knows what Steam has installed, and where. */
async function findsIn(files: PickedFile[]) {
  const finds = folderScanFromFiles(files);
  const isOfSteam = finds.some(({ exe }) => /\\steamapps\\common\\/i.test(exe));
  const installed = isOfSteam ? await askHost('steamInstalledAppids') : null;
  return installed?.ok ? nameSteamGames(finds, installed.games) : finds;
}

/** The finds are listed in Settings, also when the wizard opened this window. */
async function runFolderScan(files: PickedFile[]) {
  const kind = manualAddKind;
  const { card, sought } = KINDS[kind];
  const isForApps = kind === 'app';
  const scope = (isForApps && appImportActiveScope) || importScope(card);
  const folder = pickedFolderName(files);
  closeManualAddChoice();
  const finds = await findsIn(files);

  const found = `Folder scan found ${counted(finds.length, 'game')} in ${folder || 'the folder'}.`;
  const nothing =
    `Folder scan found no ${sought} in ${folder && `${folder} `}(up to 5 folders deep, 6 for Steam libraries). ` +
    'Try a different folder, or browse for one exe instead.';
  if (wizard.wizStep !== NO_PAGE) {
    const inWizard = finds.length ? `${found} Choose which to add in Settings, Import, after this setup.` : nothing;
    updateImportStatus(inWizard, importScope(card, WIZARD_IDS));
  }
  if (finds.length === 0) return updateImportStatus(nothing, scope);
  if (isForApps) appList.render(finds, scope);
  else renderImportResults(finds, scope);
  updateImportStatus(`${found} Choose which to add, then Import selected ${kind}s.`, scope);
}

function browseForOne() {
  closeManualAddChoice();
  if (manualAddKind === 'app') library.ask.openAppEditor(-1);
  else library.ask.openAddGame();
}

export function startManualAdd() {
  const picker = byId<HTMLInputElement>('folder-scan-input');
  picker.addEventListener('change', () => {
    const files = [...(picker.files ?? [])];
    // A picker that still holds a folder tells nothing when the same one is picked again.
    picker.value = '';
    if (files.length > 0) void runFolderScan(files);
  });
  byId('manual-choice-scan').addEventListener('click', () => picker.click());
  byId('manual-choice-browse').addEventListener('click', browseForOne);
  for (const id of ['manual-choice-cancel', 'manual-choice-close']) {
    byId(id).addEventListener('click', closeManualAddChoice);
  }
  dismissOnScrim(dialog(), closeManualAddChoice);
}
