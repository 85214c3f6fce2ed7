import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { AppScanDiagnostics, GameScanDiagnostics } from '../../../bridge/scans.ts';
import { formatAppImportDiagnostics } from './apps/diagnostics.ts';
import { formatScanDiagnostics } from './games/diagnostics.ts';

test('a scan with nothing to tell still says that it finished', () => {
  const games = { gamesFolderRoots: [], battleNet: null, xbox: null };
  const apps = { registry: null, store: null, startMenu: null, filtered: {}, filteredNames: {} };
  const cases: [string, string][] = [
    [formatScanDiagnostics(null), 'no diagnostics were returned'],
    [formatScanDiagnostics(games, { steam: 2, epic: 0, gog: 1 }), 'games found from: steam, gog'],
    [formatScanDiagnostics(games, { steam: 0 }), 'launcher data and Games folders checked'],
    [
      formatAppImportDiagnostics(apps),
      'registry Uninstall keys, the Microsoft Store apps folder and Start Menu folders checked',
    ],
  ];
  for (const [sentence, detail] of cases) assert.equal(sentence, ` Diagnostics: scan finished (${detail}).`);
});

test('the game scan tells where it looked, in printable characters', () => {
  const diagnostics: GameScanDiagnostics = {
    gamesFolderRoots: ['C:\\Ga\u0000mes\ufffd'],
    gamesFolderRootsUnreadable: [
      { dir: 'D:', error: 'EACCES' },
      { dir: 'E:', error: 'ENOENT' },
    ],
    battleNet: {
      dbPath: 'second',
      dbFound: true,
      dbBytes: 90,
      dbStrings: 7,
      dbCandidates: [
        { path: 'first', found: false, bytes: 0 },
        { path: 'second', found: true, bytes: 90 },
      ],
      aggPath: '',
      aggFound: true,
      codesSeen: ['wow'],
      failures: [{ code: 'wow', reason: 'no-dir' }],
      gamesFound: 0,
      buildInfo: { checked: 2, found: 1, unmatched: [{ folder: 'Old', reason: 'no exe' }] },
    },
    xbox: {
      rootsChecked: ['X'],
      markersSeen: 1,
      gamesFound: 1,
      dirsChecked: 1,
      gamingRoots: [{ drive: 'D', folder: 'X' }],
      rootsUnreadable: [],
      subdirsUnreadable: 0,
      unmatched: [],
    },
  };
  assert.equal(
    formatScanDiagnostics(diagnostics),
    ' Diagnostics: Games folders checked: C:\\Games. ' +
      'Games folders that could not be listed: D: (permission denied), E: (ENOENT). ' +
      'Battle.net: product.db read from second (90 bytes, 7 strings, 1 product parsed: wow), aggregate.json found. ' +
      'Other locations checked: first (not found) — wow: install folder not on disk. ' +
      'Games-folder check: 2 folders named like a Battle.net game, 1 found via .build.info. Not matched: Old (no exe). ' +
      'Xbox: 1 MicrosoftGame.config marker seen in 1 folder (X). 1 folders checked for the marker. .GamingRoot found on D.',
  );
});

test('the app scan adds up what its sources skipped, and names the first eight', () => {
  const diagnostics: AppScanDiagnostics = {
    registry: {
      keysChecked: [
        { key: 'HKLM', entries: 9 },
        { key: 'HKCU', entries: 0, error: 'denied' },
      ],
      entriesSeen: 9,
      filtered: { noName: 1, duplicate: 7 },
      filteredNames: { duplicate: [...'abcde'] },
    },
    store: { dir: 'W', dirsSeen: 0, unreadable: true, unreadableError: 'EPERM', filtered: {}, filteredNames: {} },
    startMenu: {
      dirsChecked: ['P'],
      shortcutsSeen: 1,
      dirCounts: [{ dir: 'P', shortcuts: 1 }],
      dirsUnreadable: [],
      filtered: { nonExe: 2 },
      filteredNames: { nonExe: ['Help', 'Site'] },
    },
    filtered: { games: 1, duplicates: 5 },
    filteredNames: { games: ['Orbit (in your library)'], duplicates: [...'efghi'] },
  };
  assert.equal(
    formatAppImportDiagnostics(diagnostics),
    ' Diagnostics: Looked in 2 registry Uninstall keys (9 entries): HKLM (9 entries), HKCU (0 entries), ' +
      'the Microsoft Store apps folder W, 1 Start Menu folder (1 shortcuts): P (1 shortcut). ' +
      'Could not list: HKCU (denied), the Microsoft Store apps folder W (EPERM). ' +
      'Skipped: 1 game (already in your library or known games): Orbit (in your library), 1 entry with no display name, ' +
      '2 entries with no launchable exe: Help, Site, 12 duplicates: a, b, c, d, e, f, g, h, and 4 more.',
  );
});
