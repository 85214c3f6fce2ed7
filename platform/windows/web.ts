// Web requests through Electron: the page's, which the host may answer, and the engine's own.
import { protocol, session } from 'electron';
import { createFetch } from '../node/fetch.ts';
import type { SchemeAnswer, SchemeHandler, Web } from '../platform.ts';
import { NO_BODY, sendThroughEngine } from './engine-fetch.ts';
import { systemFetch } from './system-fetch.ts';

/** Chromium says what a picture request takes, and nothing else about its purpose. */
const destinationOf = (headers: Headers) => (headers.get('accept')?.startsWith('image/') ? 'image' : '');

/** Electron keeps the referrer apart from the other headers. */
function headersOf({ headers, referrer }: Request): Record<string, string> {
  const sent = Object.fromEntries(headers);
  return /^https?:/.test(referrer) ? { referer: referrer, ...sent } : sent;
}

function responseOf({ status, headers, body }: SchemeAnswer, destination: string): Response {
  const sent = NO_BODY.includes(status) ? null : (body as ConstructorParameters<typeof Response>[0]);
  const response = new Response(sent, { status, headers });
  // Pictures are painted on canvases that read their pixels back.
  if (destination === 'image' && !response.headers.has('Access-Control-Allow-Origin')) {
    response.headers.set('Access-Control-Allow-Origin', '*');
  }
  return response;
}

const answerWith = (handler: SchemeHandler) => async (request: Request) => {
  const destination = destinationOf(request.headers);
  const answer = await handler({
    url: request.url,
    method: request.method,
    headers: headersOf(request),
    destination,
    body: request.body ? new Uint8Array(await request.arrayBuffer()) : null,
    signal: request.signal,
  });
  return responseOf(answer, destination);
};

export const createElectronWeb = (): Web => ({
  fetch: createFetch(systemFetch),
  engineFetch: createFetch(sendThroughEngine),
  declareScheme: scheme =>
    protocol.registerSchemesAsPrivileged([
      { scheme, privileges: { standard: true, secure: true, supportFetchAPI: true, corsEnabled: true, stream: true } },
    ]),
  handleScheme: (scheme, handler) => protocol.handle(scheme, answerWith(handler)),
  filterRequests(partition, decide) {
    session.fromPartition(partition).webRequest.onBeforeRequest((details, answer) => {
      const { url, resourceType, webContents } = details;
      let goesOut = true;
      try {
        goesOut = decide({ url, isPage: resourceType === 'mainFrame', pageUrl: webContents?.getURL() ?? '' });
      } catch {
        // what cannot be decided goes out
      }
      answer({ cancel: !goesOut });
    });
  },
  async rewriteHeaders(patterns, change) {
    session.defaultSession.webRequest.onBeforeSendHeaders(
      { urls: [...patterns] },
      ({ url, requestHeaders }, answer) => {
        let headers = requestHeaders;
        try {
          headers = change({ ...requestHeaders }, url);
        } catch {
          // sent as it was
        }
        answer({ requestHeaders: headers });
      },
    );
  },
});
