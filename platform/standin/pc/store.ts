// The Microsoft Store's apps on the pretend PC: a folder for each, which says itself what lies in it.
import { existsSync, readdirSync, readFileSync } from 'node:fs';

export const STORE_FOLDER = 'C:\\Program Files\\WindowsApps';

interface StoreApp {
  /** The Start menu's name for it, in Windows' language. */
  name: string;
  /** The package's name and publisher, without its version. */
  family: string;
  /** Its own among the apps of its package. */
  id: string;
  folder: string;
  program: string;
}

const shown = (name: string) => name.replace('&', '&amp;');

/** The file that describes a package, with one app in it. */
export const appManifest = ({ name, id, program }: Pick<StoreApp, 'name' | 'id' | 'program'>) =>
  `<?xml version="1.0" encoding="utf-8"?>
<Package xmlns="http://schemas.microsoft.com/appx/manifest/foundation/windows10" xmlns:uap="http://schemas.microsoft.com/appx/manifest/uap/windows10">
  <Properties><DisplayName>${shown(name)}</DisplayName><Logo>Assets\\StoreLogo.png</Logo></Properties>
  <Applications>
    <Application Id="${id}" Executable="${program}" EntryPoint="Windows.FullTrustApplication">
      <uap:VisualElements DisplayName="${shown(name)}" Square150x150Logo="Assets\\Tile.png" Square44x44Logo="Assets\\AppList.png" BackgroundColor="transparent" />
    </Application>
  </Applications>
</Package>
`;

/** What the user's Start menu has from the Store. */
export function storeApps(locate: (path: string) => string): StoreApp[] {
  const packages = locate(STORE_FOLDER);
  return (existsSync(packages) ? readdirSync(packages) : []).flatMap(name => {
    const folder = `${STORE_FOLDER}\\${name}`;
    const file = locate(`${folder}\\AppxManifest.xml`);
    if (!existsSync(file)) return [];
    const [, id = '', program = '', title = ''] =
      /Id="(.*?)" Executable="(.*?)".*?DisplayName="(.*?)"/s.exec(readFileSync(file, 'utf8')) ?? [];
    const family = name.replace(/_.*_/, '_');
    return [{ name: title.replace('&amp;', '&'), family, id, folder, program: `${folder}\\${program}` }];
  });
}
