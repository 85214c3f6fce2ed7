/*
 * Runs the whole application scan on a simulated PC and compares both the applications found and
 * the counts of what was dropped. Registry entries, shortcut files and scripted PowerShell output
 * feed the three sources: the uninstall list, the Start menu's shortcuts and the Store. The first
 * tests take one source at a time; the later ones let sources overlap, then add the games a
 * library already holds, and finally break one source. Each test starts from a fresh PC, but a
 * second scan within a test sees what the first one was given.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { addShortcut } from '../../../platform/standin/pc/install/apps.ts';
import { shortcutFile } from '../../../platform/standin/pc/shortcuts.ts';
import { freshPc, lay } from '../../../platform/standin/pc/testing.ts';
import { scanAllApps } from './scan.ts';

/**
 * Has no hive in front, because the tests put the same path under both HKLM and HKCU.
 */
const UNINSTALL = 'SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Uninstall';
const START_MENU = 'C:\\ProgramData\\Microsoft\\Windows\\Start Menu\\Programs';
const OWN_START_MENU = 'C:\\Users\\Player\\AppData\\Roaming\\Microsoft\\Windows\\Start Menu\\Programs';
const STORE = 'C:\\Program Files\\WindowsApps';

type Pc = ReturnType<typeof freshPc>;

/**
 * Takes full file paths, so a test can choose the folder, the letter case of the extension and odd
 * names. The targets themselves are not created.
 */
const shortcuts = (pc: Pc, targets: Record<string, string>) =>
  lay(pc, Object.fromEntries(Object.entries(targets).map(([file, target]) => [file, shortcutFile({ target })])));

test('the uninstall list gives its applications and says why the rest is left out', async t => {
  const pc = freshPc(t);
  // Apart from 01, 03 and the Steam entry, each entry fails for one reason. Most point to the
  // folder of Foo, which does hold a program, so a missing executable cannot be what drops them.
  const entries: [key: string, values: Record<string, string | number>][] = [
    ['01', { DisplayName: ' Foo (64-bit) ', InstallLocation: ' "C:\\Apps\\Foo" ' }],
    ['02', { DisplayName: 'Hidden', SystemComponent: 1, InstallLocation: 'C:\\Apps\\Foo' }],
    ['03', { DisplayName: 'Foo(64-bit)', SystemComponent: 0, InstallLocation: 'C:\\Apps\\Foo' }],
    ['04', { InstallLocation: 'C:\\Apps\\Foo' }],
    ['05', { DisplayName: 'Nowhere', InstallLocation: '' }],
    ['06', { DisplayName: 'Uninstall', InstallLocation: 'C:\\Apps\\Foo' }],
    ['07', { DisplayName: 'Visual C++ 2022', InstallLocation: 'C:\\Apps\\Foo' }],
    ['08', { DisplayName: 'Empty', InstallLocation: 'C:\\Apps\\Empty' }],
    ['09', { DisplayName: 'FOO', InstallLocation: 'C:\\Apps\\Foo' }],
    ['10', { DisplayName: '!!!', InstallLocation: 'C:\\Apps\\Foo' }],
    ['Steam App 1234', { DisplayName: 'Gauge', InstallLocation: 'D:\\steamapps\\common\\Gauge' }],
  ];
  for (const [key, values] of entries) pc.registry.set(`HKLM\\${UNINSTALL}\\${key}`, values);
  // Ten more names of one kind go past the limit of eight remembered names.
  for (let entry = 0; entry < 10; entry++)
    pc.registry.set(`HKCU\\${UNINSTALL}\\${entry}`, { DisplayName: `Driver ${entry}`, InstallLocation: 'C:\\' });
  lay(pc, { 'C:\\Apps\\Foo\\Foo.exe': 1, 'C:\\Apps\\Empty\\': 0, 'D:\\steamapps\\common\\Gauge\\gauge.exe': 1 });

  const { apps, diagnostics } = await scanAllApps(pc);
  // Entry 03 is absent here although the registry scan counts it nowhere as dropped: 21 entries
  // less 18 filtered leave three, and the later merge brings them down to two.
  assert.deepEqual(apps, [
    { name: 'Foo', installDir: 'C:\\Apps\\Foo', exe: 'C:\\Apps\\Foo\\Foo.exe', source: 'registry-uninstall' },
    {
      name: 'Gauge',
      installDir: 'D:\\steamapps\\common\\Gauge',
      exe: 'D:\\steamapps\\common\\Gauge\\gauge.exe',
      source: 'registry-uninstall',
      steamAppid: 1234,
    },
  ]);
  const { filtered, filteredNames, keysChecked, entriesSeen } = diagnostics.registry ?? assert.fail();
  // One number for each uninstall key, in reading order: the first holds the eleven HKLM entries
  // and the third the ten HKCU ones.
  assert.deepEqual(
    keysChecked.map(({ entries }) => entries),
    [11, 0, 10, 0],
  );
  assert.equal(entriesSeen, 21);
  // The eleven runtimes are Visual C++ and the ten drivers. The two duplicates are "FOO", which
  // differs from Foo in letter case only, and "!!!", which has no identity.
  assert.deepEqual(filtered, {
    systemComponent: 1,
    noName: 1,
    noDir: 1,
    generic: 1,
    runtime: 11,
    noExe: 1,
    duplicate: 2,
  });
  // Eight names are kept while the count goes on to eleven, so Driver 7 to 9 appear in the number
  // alone.
  assert.deepEqual(filteredNames.runtime, ['Visual C++ 2022', ...[0, 1, 2, 3, 4, 5, 6].map(n => `Driver ${n}`)]);
  // A nameless entry still creates the list for its reason, but adds nothing to it.
  assert.deepEqual([filteredNames.noName, filteredNames.duplicate], [[], ['FOO', '!!!']]);

  // Only queries below HKCU hang. The two HKLM keys must still be read without an error, which
  // shows that one unanswered key does not end the scan.
  pc.script((tool, args) => (tool === 'reg' && args[1]?.startsWith('HKCU') ? { hangs: true } : undefined));
  const unread = 'reg.exe did not answer in time.';
  assert.deepEqual(
    (await scanAllApps(pc)).diagnostics.registry?.keysChecked.map(({ error }) => error),
    [undefined, undefined, unread, unread],
  );
});

/** What the Start menu holds: a name in Windows' language, an id, and a package's folder. */
const startMenuHolds = (pc: Pc, items: string[][]) =>
  pc.script((tool, args) =>
    tool === 'powershell' && args.at(-1)?.includes('Get-StartApps')
      ? { stdout: items.map(item => `${item.join('\t')}\r\n`).join('') }
      : undefined,
  );

test('apps from the Store are those of the Start menu, without games and small tools', async t => {
  const pc = freshPc(t);
  const microsoft = (name: string) => `Microsoft.${name}_8wekyb3d8bbwe!App`;
  // The last field is the name to expect, or undefined where the entry must not become an
  // application. Names of Windows' own apps come from the id, since the shown name changes with
  // the language: "Rechner" has to turn into Calculator. Other names are kept as shown, less the
  // trademark sign and doubled spaces.
  const cases: [shown: string, appId: string, name: string | undefined][] = [
    ['Rechner', microsoft('WindowsCalculator'), 'Calculator'],
    [
      'Kalender',
      'microsoft.windowscommunicationsapps_8wekyb3d8bbwe!microsoft.windowslive.calendar',
      'Windows Calendar',
    ],
    ['Mail', 'microsoft.windowscommunicationsapps_8wekyb3d8bbwe!microsoft.windowslive.mail', 'Windows Mail'],
    ['Block  World™ Launcher', 'Microsoft.4297127D64EC6_8wekyb3d8bbwe!Minecraft', 'Block World Launcher'],
    ['音楽', 'Hearthwell.Radio_zpdnekdrzrea0!Hearthwell.Radio', '音楽'],
    ['Xbox', 'Microsoft.GamingApp_8wekyb3d8bbwe!Microsoft.Xbox.App', undefined],
    ['Hilfe anfordern', microsoft('GetHelp'), undefined],
    ['Feedback-Hub', microsoft('WindowsFeedbackHub'), undefined],
    ['Einstellungen', 'windows.immersivecontrolpanel_cw5n1h2txyewy!microsoft.windows.immersivecontrolpanel', undefined],
    ['Sound Driver Console', 'Pling.Console_zpdnekdrzrea0!App', undefined],
    ['Eingabeaufforderung', '{1AC14E77-02E7-4E5D-B744-2EB1AE5198B7}\\cmd.exe', undefined],
    ['Los!', '{6D809377-6AF0-444B-8957-A3773F02200E}\\Los_zpdnekdrzrea0!\\Los.exe', undefined],
    ['Browser', 'Browser', undefined],
  ];
  // "Lost" has no third column at all, while the others have an empty one. Neither may cost an app
  // its place, because the package folder is not needed to start it.
  startMenuHolds(pc, [...cases.map(([shown, appId]) => [shown, appId, '']), ['Lost', 'Lost_zpdnekdrzrea0!App']]);
  const { apps, diagnostics } = await scanAllApps(pc);
  // Store apps have no program path; they start through the shell address built from their id, so
  // exe stays empty.
  const expected = cases.flatMap(([, appId, name]) => (name ? [[name, '', `shell:AppsFolder\\${appId}`]] : []));
  assert.deepEqual(
    apps.map(({ name, exe, url }) => [name, exe, url]),
    [...expected, ['Lost', '', 'shell:AppsFolder\\Lost_zpdnekdrzrea0!App']],
  );
  // Dropped entries are listed under the name shown to the user. The last three cases appear in
  // neither list: their ids do not name a package's app, even though one of them contains an
  // exclamation mark.
  assert.deepEqual(diagnostics.store?.filteredNames, {
    duplicate: ['Xbox'],
    generic: ['Hilfe anfordern', 'Feedback-Hub', 'Einstellungen', 'Sound Driver Console'],
  });

  // An empty answer is reported as unreadable, so that it is not mistaken for a PC without Store
  // apps.
  startMenuHolds(pc, []);
  const { store } = (await scanAllApps(pc)).diagnostics;
  assert.deepEqual([store?.unreadable, store?.dirsSeen], [true, 0]);
});

test('a package tells whether it is a game, and shows the largest picture of its app', async t => {
  const pc = freshPc(t);
  const [duo, game] = [`${STORE}\\Duo_1.0.0.0_x64__zpdnekdrzrea0`, `${STORE}\\Orbit_2.0.0.0_x64__zpdnekdrzrea0`];
  // Two of these go into one manifest, so the picture has to be looked up by the app's id and not
  // just by its package.
  const app = (id: string, logo: string) =>
    `<Application Executable="x.exe" Id="${id}"><uap:VisualElements Square44x44Logo="${logo}" /></Application>`;
  // The picture with 30 must win over the one with 10. The larger ones are traps: a light variant,
  // a high-contrast variant, and SmallTile, which merely begins with the same letters. The winner
  // is also written in lower case, so names must be compared without regard to case.
  lay(pc, {
    [`${duo}\\AppxManifest.xml`]: `<Applications>${app('One', 'Assets\\Small.png')}${app('Two', 'Two.png')}</Applications>`,
    [`${duo}\\Assets\\Small.scale-100.png`]: 10,
    [`${duo}\\Assets\\small.targetsize-256_altform-unplated.png`]: 30,
    [`${duo}\\Assets\\Small.targetsize-256_altform-lightunplated.png`]: 40,
    [`${duo}\\Assets\\Small.scale-400_contrast-black.png`]: 50,
    [`${duo}\\Assets\\SmallTile.png`]: 60,
    [`${game}\\MicrosoftGame.config`]: 1,
  });
  // The part after the exclamation mark selects the Application element. "Second" refers to
  // Two.png, which was not laid, and so it stays in the list without a picture.
  startMenuHolds(pc, [
    ['First', 'Duo_zpdnekdrzrea0!One', duo],
    ['Second', 'Duo_zpdnekdrzrea0!Two', duo],
    ['Orbit', 'Orbit_zpdnekdrzrea0!Game', game],
  ]);
  const { apps, diagnostics } = await scanAllApps(pc);
  assert.deepEqual(
    apps.map(({ name, picture }) => [name, picture]),
    [
      ['First', `${duo}\\Assets\\small.targetsize-256_altform-unplated.png`],
      ['Second', undefined],
    ],
  );
  // The MicrosoftGame.config file alone marks the package as a game; nothing in the name Orbit
  // says so.
  assert.deepEqual(diagnostics.store?.filteredNames, { games: ['Orbit'] });
});

test('Start Menu shortcuts give applications down to the third folder', async t => {
  const pc = freshPc(t);
  // Deep lies in the third folder and is found, while the shortcut one level further down is not
  // even counted. The second foo.lnk repeats a name from the shared menu in the user's own menu.
  shortcuts(pc, {
    [`${START_MENU}\\a\\b\\c\\Deep - Shortcut.lnk`]: 'C:\\Deep\\deep.exe',
    [`${START_MENU}\\a\\b\\c\\d\\Too deep.lnk`]: 'C:\\Deep\\deeper.exe',
    [`${START_MENU}\\Foo™.LNK`]: 'D:\\Gone\\Foo.exe',
    [`${START_MENU}\\Manual.lnk`]: 'C:\\Foo\\manual.pdf',
    [`${START_MENU}\\Remove Foo.lnk`]: 'C:\\Foo\\unins000.exe',
    [`${START_MENU}\\Zoo Uninstaller.lnk`]: 'C:\\Zoo\\ZooUninstaller.exe',
    [`${START_MENU}\\Update.lnk`]: 'C:\\Foo\\up.exe',
    [`${START_MENU}\\ - Shortcut.lnk`]: 'C:\\Foo\\any.exe',
    [`${OWN_START_MENU}\\foo.lnk`]: 'C:\\Foo\\other.exe',
  });
  lay(pc, { [`${START_MENU}\\Broken.lnk`]: 'no link', [`${START_MENU}\\desktop.ini`]: 1 });
  const { apps, diagnostics } = await scanAllApps(pc);
  const { startMenu } = diagnostics;
  // The two under nonExe are the PDF manual and the file that is no valid shortcut. " - Shortcut"
  // has nothing left once that ending is removed, hence noName.
  assert.deepEqual(startMenu?.filtered, { nonExe: 2, uninstaller: 1, generic: 1, noName: 1, duplicate: 1 });
  // Eight counts the broken link too, but neither desktop.ini nor the shortcut that lies too deep.
  assert.deepEqual(startMenu?.dirCounts, [
    { dir: START_MENU, shortcuts: 8 },
    { dir: OWN_START_MENU, shortcuts: 1 },
  ]);
  assert.equal(startMenu?.shortcutsSeen, 9);
  // Nine shortcuts less six dropped leave three. Foo stays although its target does not exist, and
  // Zoo Uninstaller stays because the word is part of a product's name here.
  assert.deepEqual(
    apps.map(({ name, installDir }) => `${name} in ${installDir}`),
    ['Foo in D:\\Gone', 'Deep in C:\\Deep', 'Zoo Uninstaller in C:\\Zoo'],
  );
});

test('shortcuts as installers write them: no plain path, arguments, two names for one program', async t => {
  const pc = freshPc(t);
  const browser = 'C:\\Browser\\proxy.exe';
  // Writer carries its target in the item list only. Atlas and Radio start the same program and
  // differ just in their arguments, so comparing executables alone would lose one of them.
  for (const shortcut of [
    { name: 'Writer', target: 'C:\\Program Files\\Büro Suite\\root\\WRITER.EXE', itemListOnly: true },
    { name: 'Sketch', target: '%localappdata%\\Sketch\\sketch.exe', args: '--home %USERPROFILE%' },
    { name: 'Character Map', target: '%windir%\\system32\\charmap.exe' },
    { name: 'Console', target: '%SystemRoot%\\system32\\cmd.exe', args: '/k C:\\Tools\\other.exe' },
    { name: 'Lost', target: '%NO_SUCH_NAME%\\lost.exe' },
    { name: 'Mailbox (Safe Mode)', target: 'C:\\Mailbox\\mailbox.exe', args: '-safe-mode' },
    { name: 'Mailbox', target: 'C:\\Mailbox\\mailbox.exe' },
    { name: 'Atlas', target: browser, args: '--profile="Profile 1" --app-id=atlas' },
    { name: 'Radio', target: browser, args: '--app-id=radio' },
  ])
    addShortcut(pc, shortcut);
  // Variables are filled in for the target as well as the arguments, whatever their letter case.
  // Character Map and Console point into system32 and are gone, as is Lost, whose variable cannot
  // be resolved. Of the two Mailbox shortcuts the one without arguments remains.
  assert.deepEqual(
    (await scanAllApps(pc)).apps.map(({ name, exe, args }) => [name, exe, args]),
    [
      ['Atlas', browser, '--profile="Profile 1" --app-id=atlas'],
      ['Radio', browser, '--app-id=radio'],
      ['Sketch', `${pc.env.LOCALAPPDATA}\\Sketch\\sketch.exe`, `--home ${pc.env.USERPROFILE}`],
      ['Writer', 'C:\\Program Files\\Büro Suite\\root\\WRITER.EXE', undefined],
      ['Mailbox', 'C:\\Mailbox\\mailbox.exe', undefined],
    ],
  );
});

test('a shortcut knows better than a guess, and the plainest name stands for a family', async t => {
  const pc = freshPc(t);
  const office = 'C:\\Program Files\\Microsoft Office';
  const studio = 'C:\\Program Files\\Microsoft Visual Studio\\2022\\Community\\Common7\\IDE';
  for (const [DisplayName, InstallLocation] of [
    ['Microsoft 365 - en-us', office],
    ['Microsoft OneNote - en-us', office],
    ['Nimble', 'C:\\Nimble'],
    ['Quill', 'C:\\Quill'],
  ] as const)
    pc.registry.set(`HKLM\\${UNINSTALL}\\${DisplayName}`, { DisplayName, InstallLocation });
  // The only program in the office folder is a helper, so a guess from the folder would give both
  // office entries the wrong executable.
  lay(pc, { [`${office}\\Office16\\OSPPREARM.EXE`]: 1, 'C:\\Nimble\\nimble.exe': 1, 'C:\\Quill\\quill.exe': 1 });
  // Nimble differs from the registry's path in letter case only and must count as the same
  // program. "Nimble Options" and "Blend for Visual Studio 2022" contain a plainer name from the
  // same folder and give way to it.
  const targets = {
    Word: `${office}\\root\\Office16\\WINWORD.EXE`,
    OneNote: `${office}\\root\\Office16\\ONENOTE.EXE`,
    'Blend for Visual Studio 2022': `${studio}\\Blend.exe`,
    'Visual Studio 2022': `${studio}\\devenv.exe`,
    Nimble: 'c:\\nimble\\NIMBLE.exe',
    'Nimble Options': 'C:\\Nimble\\options.exe',
    'Remove Quill': 'C:\\Quill\\unins000.exe',
  };
  for (const [name, target] of Object.entries(targets)) addShortcut(pc, { name, target });
  // Quill keeps its registry entry, since its only shortcut leads to an uninstaller. Keying by
  // name leaves the order of the result open.
  assert.deepEqual(Object.fromEntries((await scanAllApps(pc)).apps.map(({ name, exe }) => [name, exe])), {
    Nimble: 'C:\\Nimble\\nimble.exe',
    Quill: 'C:\\Quill\\quill.exe',
    Word: targets.Word,
    OneNote: targets.OneNote,
    'Visual Studio 2022': targets['Visual Studio 2022'],
  });
});

test('a shortcut that starts the same program names the application', async t => {
  const pc = freshPc(t);
  // These names carry an architecture, a version or a scope, which a shortcut's name usually
  // lacks.
  const listed = {
    'Hearthwell Foxglove (x64 en-US)': 'C:\\Foxglove\\foxglove.exe',
    'Opal GX Stable 120.0.5543.204': 'C:\\Opal\\opal.exe',
    'Hearthwell Draft (User)': 'C:\\Draft\\draft.exe',
    'Lone (x64)': 'C:\\Lone\\lone.exe',
  };
  for (const [DisplayName, exe] of Object.entries(listed)) {
    // Cutting off the last path segment gives the folder, so the scan has to find the executable
    // again by itself.
    pc.registry.set(`HKLM\\${UNINSTALL}\\${DisplayName}`, {
      DisplayName,
      InstallLocation: exe.replace(/\\[^\\]*$/, ''),
    });
    lay(pc, { [exe]: 1 });
  }
  addShortcut(pc, { name: 'Foxglove', target: 'C:\\FOXGLOVE\\foxglove.exe' });
  addShortcut(pc, { name: 'Opal GX Browser', target: listed['Opal GX Stable 120.0.5543.204'] });
  // This shortcut and the next one start a listed program with arguments. That makes them
  // applications of their own, and they must not rename the listed one.
  addShortcut(pc, { name: 'Mail', target: listed['Opal GX Stable 120.0.5543.204'], args: '--app-id=mail' });
  addShortcut(pc, { name: 'Scratchpad', target: listed['Hearthwell Draft (User)'], args: '--new' });
  const { apps, diagnostics } = await scanAllApps(pc);
  // Four listed programs and four shortcuts give six results, because two shortcuts merge into the
  // program they start. "Lone (x64)" has no shortcut and keeps its long name.
  assert.deepEqual(apps.map(({ name, args }) => [name, args]).sort(), [
    ['Foxglove', undefined],
    ['Hearthwell Draft (User)', undefined],
    ['Lone (x64)', undefined],
    ['Mail', '--app-id=mail'],
    ['Opal GX Browser', undefined],
    ['Scratchpad', '--new'],
  ]);
  // The merged shortcuts count as doubles although the result carries their names.
  assert.deepEqual(diagnostics.filteredNames.duplicates, ['Foxglove', 'Opal GX Browser']);
});

test('the merge leaves out games and doubles', async t => {
  const pc = freshPc(t);
  // Each entry is there for one rule of the merge: a name or folder the library knows, a known
  // title, or a games folder. The Epic launcher's own subfolder is the exception and must not
  // count as a games folder.
  const apps = {
    Foo: 'C:\\Apps\\Foo',
    'Known Game': 'C:\\Apps\\Known',
    'In its folder': 'D:\\Tide\\tools',
    'Around it': 'D:\\Moons',
    'Overwatch 2': 'C:\\Apps\\OW',
    'Epic thing': 'C:\\Program Files\\Epic Games\\Thing',
    'Epic helper': 'C:\\Program Files\\Epic Games\\Launcher\\Portal',
    'Photos Pro': 'E:\\Photos',
    'Sequel Launcher': 'C:\\Apps\\Sequel',
  };
  for (const [name, dir] of Object.entries(apps)) {
    pc.registry.set(`HKLM\\${UNINSTALL}\\${name}`, { DisplayName: name, InstallLocation: dir });
    // "Photos Pro" gets no program, so the registry scan drops it before the merge and it shows up
    // in none of the counts below.
    if (!dir.startsWith('E:')) lay(pc, { [`${dir}\\app.exe`]: 1 });
  }
  pc.registry.set(`HKLM\\${UNINSTALL}\\Steam App 9`, { DisplayName: 'Overwatch', InstallLocation: 'C:\\Apps\\OW' });
  shortcuts(pc, { [`${START_MENU}\\Foo Media Player.lnk`]: 'C:\\x.exe', [`${START_MENU}\\Photos.lnk`]: 'C:\\y.exe' });

  // Folders match in both directions: d:/tide/ contains one app, while D:\Moons\game lies inside
  // the folder of another. "Photos" is a name that hides no app. The empty folder and the empty
  // record must match nothing, and the 2 keeps "Sequel Launcher" apart from its sequel.
  const found = await scanAllApps(pc, [
    { name: 'Known Game: Gold' },
    { title: 'Ember Tide', installDir: 'd:/tide/' },
    { name: 'x', installDir: 'D:\\Moons\\game' },
    { name: 'Photos' },
    { name: 'Sequel Launcher 2', installDir: '' },
    {},
  ]);
  // Overwatch comes from a Steam key and stays, while "Overwatch 2" from the same folder is
  // dropped as a known title.
  assert.deepEqual(
    found.apps.map(({ name }) => name),
    ['Epic helper', 'Foo', 'Sequel Launcher', 'Overwatch', 'Photos'],
  );
  assert.deepEqual(found.sources, { registry: 4, store: 0, startMenu: 1 });
  // Ten registry entries less "Photos Pro" and five games leave the four counted above. The double
  // is "Foo Media Player", which contains the whole name Foo.
  assert.deepEqual(found.diagnostics.filtered, { games: 5, generic: 0, duplicates: 1 });
  assert.deepEqual(found.diagnostics.filteredNames, {
    games: [
      'Around it (in your library)',
      'Epic thing (inside a games folder)',
      'In its folder (in your library)',
      'Known Game (in your library)',
      'Overwatch 2 (known game title)',
    ],
    generic: [],
    duplicates: ['Foo Media Player'],
  });
});

test('a source that fails is left out', async t => {
  const pc = freshPc(t);
  startMenuHolds(pc, [['Paint', 'Microsoft.Paint_8wekyb3d8bbwe!App']]);
  // Throws for APPDATA only and passes other names through, so the failure strikes the source that
  // reads this folder while the rest of the scan works.
  const env = new Proxy(pc.env, {
    get(target, name: string) {
      if (name === 'APPDATA') throw new Error('the environment is broken');
      return target[name];
    },
  });
  const found = await scanAllApps({ ...pc, env });
  // The failed source reports null instead of empty counts, and the Store app is still delivered.
  assert.deepEqual([found.apps.length, found.diagnostics.startMenu], [1, null]);
});
