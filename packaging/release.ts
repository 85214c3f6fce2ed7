// Makes a release: the Setup file, and the feed file by which installed hubs find it.
import { createHash } from 'node:crypto';
import { readFile, rm, writeFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { BUILD } from '../common/services.ts';
import { APP_NAME } from '../setup/names.ts';
import { layOutPayload, type PayloadSources } from './payload.ts';
import { compileRunner } from './tools.ts';

const readJson = async (...path: string[]) => JSON.parse(await readFile(join(...path), 'utf8'));

/** Only the Electron that the project names makes a release; with anything else the result says what it is. */
async function isRealShell({ root, distribution }: PayloadSources) {
  const { version } = await readJson(root, 'node_modules/electron/package.json');
  return (await readFile(join(distribution, 'version'), 'utf8')).trim().replace(/^v/, '') === version;
}

async function feedText(setupFile: string, version: string) {
  const bytes = await readFile(setupFile);
  return [
    `version: ${version}`,
    'files:',
    `  - url: ${basename(setupFile)}`,
    `    sha512: ${createHash('sha512').update(bytes).digest('base64')}`,
    `    size: ${bytes.length}`,
    `releaseDate: '${new Date().toISOString()}'`,
    '',
  ].join('\n');
}

/** Neither placeholder can ever exist, so hubs that follow one would never update. "" when the setting is made. */
export function missingFeed(channel: string): string {
  const [setting, isPlaceholder] =
    channel === 'alpha'
      ? ['UPDATE_FEED_URL', new URL(BUILD.UPDATE_FEED_URL).hostname.endsWith('.invalid')]
      : ['REPO_OWNER', BUILD.REPO_OWNER.includes('_')];
  return isPlaceholder
    ? `Do not publish this Setup: the hubs it installs can never update. Set ${setting} in common/services.ts first.`
    : '';
}

export async function makeRelease({ out, ...sources }: PayloadSources & { out: string }) {
  const { root, application } = sources;
  const { version } = await readJson(application, 'package.json');
  const { channel } = await readJson(application, 'channel.json');
  const isRelease = await isRealShell(sources);
  const name = isRelease ? APP_NAME : `${APP_NAME} (test build)`;
  const identity = { name, version, iconFile: join(root, 'packaging/icon.ico') };
  const payload = join(out, 'payload');
  const setupFile = join(out, `${isRelease ? APP_NAME : 'NOT-A-RELEASE'}-Setup-${version}.exe`);
  const feedFile = join(out, 'latest.yml');

  await rm(out, { recursive: true, force: true });
  // The alpha channel is public and needs no token: none may slip into it.
  await layOutPayload({ ...sources, bakedToken: channel === 'alpha' ? '' : sources.bakedToken }, identity, payload);
  await compileRunner({ root, payload, identity, compress: isRelease, out: setupFile });
  await writeFile(feedFile, await feedText(setupFile, version));
  return { setupFile, feedFile, payload, warning: missingFeed(channel) };
}
