// Fills in an application's details: where well-known ones lie, a program's icon, a brand's logo.
// Every lookup may come back empty; the editor then keeps what it has.
import type { HostHandlers } from '../../../bridge/desktop.ts';
import { trimmed } from '../../../common/records.ts';
import { SERVICES } from '../../../common/services.ts';
import { MIB } from '../../../common/units.ts';
import { joinPath } from '../../../platform/paths.ts';
import type { HostParts } from '../../parts.ts';
import { folderAt } from '../pc/machine.ts';
import { programFiles, programFiles32 } from '../pc/system-folders.ts';
import { wingetRows } from './winget-table.ts';

/** One labelled line of winget's package details. */
const detail = (output: string, label: string) =>
  new RegExp(`^[ \\t]*${label}:(.*)$`, 'im').exec(output)?.[1]?.trim() ?? '';

function domainOf(homepage: string): string {
  const address = URL.canParse(homepage) ? new URL(homepage) : null;
  return address && /^https?:$/.test(address.protocol) ? address.hostname.replace(/^www\./, '') : '';
}

/** Unless told not to, the service answers a face of its own for a domain it does not know. Then the site is asked. */
const logoAddresses = (domain: string) => [
  `${SERVICES.logoService}/${domain}?fallback=false`,
  `https://${domain}/apple-touch-icon.png`,
];

export function createLookups({ platform }: Pick<HostParts, 'platform'>) {
  const { env, blockingFiles: files, commands, system } = platform;

  /** Where the applications that the hub offers ready-made usually lie, the preferred place first. */
  function usualPlaces(): Record<string, string[]> {
    const programs = programFiles(env);
    const programs32 = programFiles32(env);
    const own = env.LOCALAPPDATA ? [env.LOCALAPPDATA] : [];
    const blenders = folderAt(platform, joinPath(programs, 'Blender Foundation')).folders();
    return {
      Discord: own.map(home => joinPath(home, 'Discord\\Update.exe')),
      'Google Chrome': [programs, ...own, programs32].map(home =>
        joinPath(home, 'Google\\Chrome\\Application\\chrome.exe'),
      ),
      Blender: blenders.map(version => version.pathOf('blender.exe')),
      'Autodesk Maya 2027': [joinPath(programs, 'Autodesk\\Maya2027\\bin\\maya.exe')],
    };
  }

  /** What winget prints; "" after any failure. */
  async function runWinget(...args: string[]): Promise<string> {
    const options = { timeoutMs: 15_000, maxBytes: MIB };
    const fromOwnCatalog = ['--source', 'winget', '--accept-source-agreements'];
    const { ok, stdout } = await commands.run('winget.exe', [...args, ...fromOwnCatalog], options);
    return ok ? stdout : '';
  }

  return {
    detectAppPaths() {
      const found = Object.entries(usualPlaces()).map(([app, places]) => [
        app,
        places.find(path => files.exists(path)),
      ]);
      const paths = Object.fromEntries(found.filter(([, path]) => path));
      // Discord's lasting path is that of its updater, which must be told what to start.
      return { ok: true, paths, ...(paths.Discord && { args: { Discord: '--processStart Discord.exe' } }) };
    },

    async getFileIcon({ path }) {
      const file = trimmed(path);
      if (!file || !files.exists(file)) return { ok: false, error: 'File not found.' };
      // A picture stands for itself: its icon would be that of the program which shows it.
      const icon = /\.png$/i.test(file)
        ? `data:image/png;base64,${Buffer.from(files.readBytes(file)).toString('base64')}`
        : await system.fileIcon(file);
      return icon ? { ok: true, icon } : { ok: false, error: 'No icon in this file.' };
    },

    async lookupAppBrand({ name }) {
      // A leading hyphen would make an option of the name.
      const asked = trimmed(name).replace(/^[-\s]+/, '');
      if (!asked) return { ok: false, error: 'No name to look up.' };
      const rows = wingetRows(await runWinget('search', asked));
      const row = rows.find(({ name: found }) => found.toLowerCase() === asked.toLowerCase()) ?? rows[0];
      if (!row) return { ok: false, error: 'Not found in Winget.' };
      const details = await runWinget('show', '--id', row.id);
      const homepage = detail(details, 'homepage');
      const domain = domainOf(homepage);
      const logoUrls = domain ? logoAddresses(domain) : [];
      return { ok: true, ...row, publisher: detail(details, 'publisher'), homepage, domain, logoUrls };
    },
  } satisfies Partial<HostHandlers>;
}
