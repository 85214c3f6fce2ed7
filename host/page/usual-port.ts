// Page storage belongs to a port, so the user's library lives on one: the fixed port that this profile used first.
import { attempt } from '../../common/attempt.ts';
import { fieldsOf, parsedJson } from '../../common/records.ts';
import { readIfThere } from '../../platform/held-file.ts';
import { joinPath } from '../../platform/paths.ts';
import type { Platform } from '../../platform/platform.ts';
import { replaceText } from '../../platform/replace-file.ts';
import { isHubOn, LOCAL_SERVER_PORTS, startLocalServer } from './server.ts';

/**
 * Starts the page server, on the usual port if that is free; else `takenPort` tells which one that is.
 * Null when no port at all could be opened.
 * `wasUsedBefore` tells a profile from before the record, which has its storage on the first port, from a new one.
 */
export async function serveOnUsualPort(
  { app, appFiles, files, blockingFiles }: Platform,
  wasUsedBefore: boolean,
  ports = LOCAL_SERVER_PORTS,
) {
  const file = joinPath(app.profileDir(), 'page-port.json');
  const record = await readIfThere(files, file).catch(() => 'unreadable' as const);
  const recorded = fieldsOf(parsedJson(record)).port;
  const known = ports.find(port => port === recorded) ?? (wasUsedBefore ? ports[0] : undefined);

  const served = await startLocalServer(appFiles, known ? [...new Set([known, ...ports])] : ports);
  if (!served) return null;
  const usual = known ?? (served.fixedPort ? served.port : undefined);
  // A record that could not be read may name another port: the next start asks it again.
  if (usual && usual !== recorded && record !== 'unreadable') {
    attempt(() => replaceText(blockingFiles, file, JSON.stringify({ port: usual })));
  }
  if (served.port === usual) return { ...served, takenPort: null };
  const port = known ?? ports[0] ?? 0;
  return { ...served, takenPort: { port, byHub: await isHubOn(port) } };
}
