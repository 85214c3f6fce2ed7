// Words what the game scan tells about the places it looked in.

import type {
  BattleNetScanDiagnostics,
  GameScanDiagnostics,
  UnmatchedFolder,
  UnreadableFolder,
  XboxScanDiagnostics,
} from '../../../../bridge/scans.ts';
import { distinct } from '../../../../common/lists.ts';
import { counted } from '../../../../common/words.ts';
import { diagnosticsSentence, listed, NO_DIAGNOSTICS, scanFinished } from '../diagnostics.ts';

const FAILURE_WORDS = new Map([
  ['no-path', 'no install path in its record'],
  ['no-dir', 'install folder not on disk'],
]);

const unreadable = (folders: UnreadableFolder[] = []) =>
  folders.map(({ dir, error }) => `${dir} (${error === 'EPERM' || error === 'EACCES' ? 'permission denied' : error})`);

const unmatched = (lead: string, folders: UnmatchedFolder[] = []) =>
  listed(
    lead,
    folders.map(({ folder, reason }) => `${folder} (${reason})`),
    { between: '; ' },
  );

function productDatabase(scan: BattleNetScanDiagnostics): string {
  const { dbPath, codesSeen, dbCandidates, failures } = scan;
  if (!scan.dbFound) return `product.db not found at ${dbPath}, so no Battle.net games could be read.`;
  const codes = listed(': ', codesSeen, { end: '' }) || ', no known products in the file';
  const otherPlaces = dbCandidates
    .filter(({ path }) => path !== dbPath)
    .map(({ path, found, bytes }) => `${path} (${found ? `${bytes} bytes` : 'not found'})`);
  const failed = failures.map(({ code, reason }) => `${code}: ${FAILURE_WORDS.get(reason) ?? 'game exe missing'}`);
  return [
    `product.db read from ${dbPath} (${scan.dbBytes} bytes, ${scan.dbStrings} strings, `,
    `${counted(codesSeen.length, 'product')} parsed${codes})`,
    scan.aggFound ? ', aggregate.json found' : ', no aggregate.json',
    listed('. Other locations checked: ', otherPlaces, { end: '' }),
    listed(' — ', failed, { end: '', between: '; ' }),
    '.',
  ].join('');
}

function battleNetPart(scan: BattleNetScanDiagnostics): string {
  const folders = scan.buildInfo;
  const folderCheck = folders?.checked
    ? ` Games-folder check: ${counted(folders.checked, 'folder')} named like a Battle.net game, ` +
      `${folders.found} found via .build.info.${unmatched(' Not matched: ', folders.unmatched)}`
    : '';
  return `Battle.net: ${productDatabase(scan)}${folderCheck}`;
}

const xboxPart = (scan: XboxScanDiagnostics) =>
  [
    `Xbox: ${counted(scan.markersSeen, 'MicrosoftGame.config marker')} seen in `,
    `${counted(scan.rootsChecked.length, 'folder')} (${scan.rootsChecked.join(', ')}).`,
    scan.dirsChecked ? ` ${scan.dirsChecked} folders checked for the marker.` : '',
    listed(' .GamingRoot found on ', distinct(scan.gamingRoots.map(({ drive }) => drive))),
    listed(' Could not list: ', unreadable(scan.rootsUnreadable)),
    unmatched(' Folders seen but not matched: ', scan.unmatched),
  ].join('');

export function formatScanDiagnostics(
  diagnostics: GameScanDiagnostics | null | undefined,
  sources: Record<string, number> = {},
): string {
  if (!diagnostics) return NO_DIAGNOSTICS;
  const { gamesFolderRoots, gamesFolderRootsUnreadable, battleNet, xbox } = diagnostics;
  const sentence = diagnosticsSentence([
    listed('Games folders checked: ', gamesFolderRoots),
    listed('Games folders that could not be listed: ', unreadable(gamesFolderRootsUnreadable)),
    battleNet ? battleNetPart(battleNet) : '',
    xbox ? xboxPart(xbox) : '',
  ]);
  const withGames = Object.keys(sources).filter(launcher => sources[launcher]);
  return (
    sentence ||
    scanFinished(listed('games found from: ', withGames, { end: '' }) || 'launcher data and Games folders checked')
  );
}
