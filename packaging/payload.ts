// Lays out what an install copies: Electron's distribution under our names, with our application in it.
import { cp, mkdir, readdir, writeFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { APP_EXE_NAME, HOST_EXE_NAME, INSTALL_PAYLOAD_ENTRIES } from '../setup/names.ts';
import { packApplication } from './archive.ts';
import { type Identity, stampProgram } from './identity.ts';
import { compileHostTool } from './tools.ts';

const OUR_NAMES: Record<string, string> = {
  'electron.exe': APP_EXE_NAME,
  // Electron looks for it under the program's own name.
  'electron_wer.dll': 'Zolvarin_wer.dll',
  LICENSE: 'LICENSE.electron.txt',
};
const LEFT_OUT = ['version', 'default_app.asar'];

/** A file that the install's list lacks would run in the Setup and be missing in the installed hub. */
export async function copyDistribution(distribution: string, payload: string) {
  const names = (await readdir(distribution)).filter(name => !LEFT_OUT.includes(name));
  const ourName = (name: string) => OUR_NAMES[name] ?? name;
  const unlisted = names.map(ourName).filter(name => !INSTALL_PAYLOAD_ENTRIES.includes(name));
  if (unlisted.length) {
    throw new Error(`An install would leave out ${unlisted.join(', ')}: add it to the payload list in setup/names.ts.`);
  }
  const options = { recursive: true, filter: (file: string) => !LEFT_OUT.includes(basename(file)) };
  await mkdir(join(payload, 'resources'), { recursive: true });
  await Promise.all(names.map(name => cp(join(distribution, name), join(payload, ourName(name)), options)));
}

export interface PayloadSources {
  /** The repository. */
  root: string;
  /** The built application. */
  application: string;
  /** Electron for Windows, unpacked. */
  distribution: string;
  /** For a build that follows a private repository. */
  bakedToken?: string;
}

export async function layOutPayload(sources: PayloadSources, identity: Identity, payload: string) {
  const { root, application, distribution, bakedToken } = sources;
  const at = (name: string) => join(payload, name);
  await copyDistribution(distribution, payload);
  await Promise.all([
    // Shortcuts point at the host tool's copy, so it needs the icon too.
    compileHostTool(root, at(HOST_EXE_NAME)).then(() => stampProgram(at(HOST_EXE_NAME), identity)),
    packApplication(root, application, at('resources/app.asar')),
    stampProgram(at(APP_EXE_NAME), identity),
    cp(identity.iconFile, at('uninstallerIcon.ico')),
    bakedToken && writeFile(at('resources/build-secrets.json'), JSON.stringify({ BAKED_GH_TOKEN: bakedToken })),
  ]);
}
