// Gives a Windows program our icon, name and version.
import { readFile, writeFile } from 'node:fs/promises';
import { basename } from 'node:path';
import { Data, NtExecutable, NtExecutableResource, Resource } from 'resedit';
import { PUBLISHER } from '../setup/names.ts';

/**
 * `name` serves as both product name and file description; `version` is kept as text and also
 * turned into numbers.
 */
export interface Identity {
  name: string;
  version: string;
  iconFile: string;
}

const ENGLISH = { lang: 1033, codepage: 1200 };
const VERSION_RESOURCE = 16;

/** Windows counts in four numbers and knows no prereleases. */
export function versionNumbers(version: string): [number, number, number, number] {
  // '1.4.2-beta.3' gives 1, 4, 2, 0: parseInt stops at the hyphen, and the part after the next dot
  // is ignored. Parts that are missing count as 0, so '2' gives 2, 0, 0, 0.
  const [major = 0, minor = 0, patch = 0] = version.split('.').map(part => Number.parseInt(part, 10));
  return [major, minor, patch, 0];
}

/**
 * Writes over the first icon group under its own id and language, or creates group 1 in English
 * when the program has none.
 */
function setIcon({ entries }: NtExecutableResource, iconFile: Uint8Array) {
  // Windows shows the first group.
  const [{ id, lang } = { id: 1, lang: ENGLISH.lang }] = Resource.IconGroupEntry.fromEntries(entries);
  const icons = Data.IconFile.from(iconFile).icons.map(({ data }) => data);
  Resource.IconGroupEntry.replaceIconsForResource(entries, id, lang, icons);
}

function setVersion(resources: NtExecutableResource, { name, version }: Identity, fileName: string) {
  const info = Resource.VersionInfo.createEmpty();
  info.lang = ENGLISH.lang;
  info.setFileVersion(...versionNumbers(version), ENGLISH.lang);
  info.setProductVersion(...versionNumbers(version), ENGLISH.lang);
  info.setStringValues(ENGLISH, {
    ProductName: name,
    FileDescription: name,
    CompanyName: PUBLISHER,
    OriginalFilename: fileName,
    FileVersion: version,
    ProductVersion: version,
  });
  // The old version entries go first, whatever their language, so that only the new one remains.
  // The new one must be written into this fresh array, not the one it replaces.
  resources.entries = resources.entries.filter(({ type }) => type !== VERSION_RESOURCE);
  info.outputToResourceEntries(resources.entries);
}

export async function stampProgram(file: string, identity: Identity) {
  // Any change breaks the maker's signature, so it goes.
  const program = NtExecutable.from(await readFile(file), { ignoreCert: true });
  // A separate, editable copy of the resources: icon and version reach the program only through
  // `outputResource`, which therefore comes before `generate`.
  const resources = NtExecutableResource.from(program);
  setIcon(resources, await readFile(identity.iconFile));
  setVersion(resources, identity, basename(file));
  resources.outputResource(program);
  await writeFile(file, Buffer.from(program.generate()));
}
