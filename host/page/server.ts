// Serves the dashboard over loopback. A page from disk has no web origin, and the video site's player
// refuses to play in one. Page storage belongs to host and port, so the port should never change.
import { createHash } from 'node:crypto';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname, posix } from 'node:path';
import type { AppFiles } from '../../platform/platform.ts';

export const LOCAL_SERVER_PORTS = [48231, 48232, 48233, 48234, 48235];
export const DASHBOARD_FILE = 'app/dashboard.html';
const HOST = '127.0.0.1';
const SERVER_NAME = 'Zolvarin';
const PROBE_TIMEOUT_MS = 1000;

const MIME_TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.svg': 'image/svg+xml',
  '.ico': 'image/x-icon',
  '.woff': 'font/woff',
  '.woff2': 'font/woff2',
};

interface PageServer {
  server: Server;
  port: number;
  baseUrl: string;
  /** False on a port of the system's choice: what the page stores is not found again. */
  fixedPort: boolean;
}

function answer(response: ServerResponse, status: number, type: string, body: string | Uint8Array) {
  response.writeHead(status, { 'Content-Type': type }).end(body);
}

/** The asked file below the application folder; null when the address leads out of it. */
function requestedFile(target: string): string | null {
  const path = decodeURIComponent(new URL(target, `http://${HOST}`).pathname);
  if (path === '/') return DASHBOARD_FILE;
  // An encoded backslash is a separator too once it reaches a Windows path.
  const file = posix.join('.', path.replaceAll('\\', '/'));
  return file === '..' || file.startsWith('../') ? null : file;
}

function serve(files: AppFiles, request: IncomingMessage, response: ServerResponse) {
  try {
    const file = requestedFile(request.url ?? '/');
    if (file === null) return answer(response, 403, 'text/plain', 'Forbidden');
    const bytes = files.readBytes(file);
    // The page's requests to the video site must carry its origin.
    response.setHeader('Referrer-Policy', 'strict-origin-when-cross-origin');
    // The engine keeps a script's compiled form only while it may keep the file. It asks each time: an update counts at once.
    const tag = `"${createHash('sha1').update(bytes).digest('base64')}"`;
    response.setHeader('Cache-Control', 'no-cache').setHeader('ETag', tag);
    if (request.headers['if-none-match'] === tag) return void response.writeHead(304).end();
    answer(response, 200, MIME_TYPES[extname(file).toLowerCase()] ?? 'application/octet-stream', bytes);
  } catch {
    answer(response, 404, 'text/plain', 'Not found');
  }
}

function listen(files: AppFiles, port: number): Promise<Server | null> {
  return new Promise(resolve => {
    const server = createServer((request, response) =>
      serve(files, request, response.setHeader('Server', SERVER_NAME)),
    );
    server.on('error', () => resolve(null));
    // It serves as long as the hub runs, and never keeps it running.
    server.listen(port, HOST, () => resolve(server.unref()));
  });
}

/** Whether it is another hub that has taken this port. */
export const isHubOn = (port: number) =>
  fetch(`http://${HOST}:${port}/`, { method: 'HEAD', signal: AbortSignal.timeout(PROBE_TIMEOUT_MS) }).then(
    ({ headers }) => headers.get('server') === SERVER_NAME,
    () => false,
  );

/** Null when not even a port of the system's choice could be opened. */
export async function startLocalServer(files: AppFiles, ports = LOCAL_SERVER_PORTS): Promise<PageServer | null> {
  for (const wanted of [...ports, 0]) {
    const server = await listen(files, wanted);
    if (!server) continue;
    const { port } = server.address() as AddressInfo;
    const baseUrl = `http://${HOST}:${port}`;
    const fixedPort = wanted !== 0;
    if (fixedPort) console.log(`[brisvalegamehub] page server at ${baseUrl}`);
    else {
      console.warn(
        `[brisvalegamehub] all fixed ports are taken: ${baseUrl} is used, and settings will not persist on this run`,
      );
    }
    return { server, port, baseUrl, fixedPort };
  }
  return null;
}
