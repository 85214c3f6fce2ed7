import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { FetchOptions, Platform } from '../../platform/platform.ts';
import { freshPc, lay } from '../../platform/standin/pc/testing.ts';
import { createScanning, type SteamAppTypes } from './scanning.ts';

type Pc = ReturnType<typeof freshPc>;

interface Doubles {
  store?: (url: string, options?: FetchOptions) => Promise<Response>;
  fetchSteamAppTypes?: (appids: string[]) => Promise<SteamAppTypes>;
}

function scanningOn(
  pc: Pc,
  {
    store = async () => Response.json({}),
    fetchSteamAppTypes = async () => ({ types: {}, noEntry: [] }),
  }: Doubles = {},
) {
  const logged: string[] = [];
  const scanning = createScanning({
    platform: { ...pc, windows: { focused: () => null }, web: { fetch: store } } as unknown as Platform,
    mainDiag: (tag, message) => void logged.push(`${tag}: ${message}`),
    getWindow: () => null,
    fetchSteamAppTypes,
  });
  return { ...scanning, logged };
}

const steamGame = (root: string, appid: number, name: string) => ({
  [`${root}\\steamapps\\appmanifest_${appid}.acf`]: `"AppState"{"appid" "${appid}" "name" "${name}" "installdir" "${name.split(' ')[1]}"}`,
});

test('Steam games are found where Steam says it is, and where it usually is', async t => {
  const pc = freshPc(t);
  lay(pc, {
    ...steamGame('D:\\Steam', 70, 'Ember Tide'),
    ...steamGame('C:\\Program Files (x86)\\Steam', 80, 'Paper Moons'),
    ...steamGame('D:\\Other', 90, 'Lantern Row'),
  });
  pc.registry.set('HKCU\\Software\\Valve\\Steam', { SteamPath: 'd:/steam' });
  pc.registry.set('HKLM\\SOFTWARE\\WOW6432Node\\Valve\\Steam', { InstallPath: 'D:\\Steam' });
  const games = [
    { appid: 70, name: 'Ember Tide', installDir: 'd:\\steam\\steamapps\\common\\Tide' },
    { appid: 80, name: 'Paper Moons', installDir: 'C:\\Program Files (x86)\\Steam\\steamapps\\common\\Moons' },
  ];
  assert.deepEqual(await scanningOn(pc).steamInstalledAppids(), { ok: true, appids: [70, 80], games });
  const env = { ...pc.env, ZOLVARIN_FAKE_STEAM_ROOT: ' D:\\Other ;; ' };
  assert.deepEqual((await scanningOn({ ...pc, env }).steamInstalledAppids()).appids, [90]);
  pc.script(tool => (tool === 'reg' ? { hangs: true } : undefined));
  await assert.rejects(scanningOn(pc).steamInstalledAppids(), /in time/, 'no list, for a short one clears flags');
});

test("Steam's programs stay among the applications, its games go", async t => {
  t.mock.method(console, 'log', () => {});
  const pc = freshPc(t);
  const uninstall = 'HKLM\\SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Uninstall';
  const names = {
    1: 'Gauge',
    2: 'Ember Tide',
    3: 'Gone From Store',
    4: 'Known Gone',
    5: 'Not Answered',
    6: 'Known Silent',
  };
  for (const [appid, name] of Object.entries(names)) {
    pc.registry.set(`${uninstall}\\Steam App ${appid}`, { DisplayName: name, InstallLocation: `D:\\s\\${appid}` });
    lay(pc, { [`D:\\s\\${appid}\\app.exe`]: 1 });
  }
  pc.registry.set(`${uninstall}\\Foo`, { DisplayName: 'Foo', InstallLocation: 'D:\\s\\1' });
  const asked: string[][] = [];
  const { scanApps } = scanningOn(pc, {
    fetchSteamAppTypes: async (appids: string[]) => {
      asked.push(appids);
      return { types: { 1: 'software', 2: 'game' }, noEntry: ['3', '4'] };
    },
  });
  const knownGames = [{ name: 'a', appid: 4 }, { name: 'b', appid: '6' }, { appid: 1 }, null] as never;
  const found = await scanApps({ knownGames });
  assert.deepEqual(
    found.apps.map(({ name }) => name),
    ['Foo', 'Gauge', 'Gone From Store', 'Not Answered'],
  );
  assert.deepEqual([found.steamTypesUnknown, found.steamNoEntryAppids], [true, ['3', '4']]);
  assert.deepEqual(asked, [['1', '2', '3', '4', '5', '6']]);
  assert.equal((await scanApps({ knownGames: 'none' as never })).apps.length, 6);
});

test('a game is matched with its page in the Steam store', async t => {
  const item = (id: number, name: string, type = 'app') => ({ id, name, type });
  const cases: [name: string, items: object[] | number, expected: object][] = [
    [
      'portal 2',
      [item(1, 'Portal 2 pack', 'sub'), item(2, 'Portal'), { ...item(3, 'Portal™ 2'), tiny_image: 'x' }],
      { ok: true, appid: 3, name: 'Portal™ 2', capsule: 'x' },
    ],
    ['Ember & Tide', [item(2, 'Tide')], { ok: false, error: 'notfound' }],
    ['Tide', [item(1, 'Tide', 'bundle')], { ok: false, error: 'notfound' }],
    ['Tide', 503, { ok: false, error: 'Steam returned 503' }],
    [' ', [], { ok: false, error: 'No name to match.' }],
  ];
  const pc = freshPc(t);
  const asked: string[] = [];
  for (const [name, items, expected] of cases) {
    const { steamMatch, logged } = scanningOn(pc, {
      store: async (url, options) => {
        asked.push(url);
        assert.deepEqual([options?.timeoutMs, options?.headers?.['Accept-Language']], [15_000, 'en-US,en;q=0.9']);
        return typeof items === 'number' ? new Response('', { status: items }) : Response.json({ items });
      },
    });
    assert.deepEqual(await steamMatch({ name }), expected, name);
    assert.deepEqual(logged, items === 503 ? ['steam: store search match failed for "Tide": http 503'] : []);
  }
  assert.equal(asked[1], 'https://store.steampowered.com/api/storesearch/?term=Ember%20%26%20Tide&cc=US&l=en');
  assert.equal(asked.length, 4);
});
