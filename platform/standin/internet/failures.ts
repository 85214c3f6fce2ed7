// How the pretend internet goes wrong when a test wants it to.
import type { ServerResponse } from 'node:http';

export type Failure =
  /** That status, with a short text. */
  | number
  /** The connection ends without a word. */
  | 'dropped'
  /** It ends in the middle of the answer. */
  | 'cut'
  /** The answer never ends. */
  | 'endless'
  /** Connected, but nothing ever comes. */
  | 'silent'
  /** Says the body is packed, and it is not. */
  | 'garbled'
  /** Answers 200 with the page of a filter or a hotel's network. */
  | 'blocked'
  /** Leads back to itself, again and again. */
  | 'circle';

const CHUNK = Buffer.alloc(64 * 1024, 'x');

export function failWith(failure: Failure, response: ServerResponse, url: URL) {
  if (typeof failure === 'number') return response.writeHead(failure, { 'Content-Type': 'text/plain' }).end('Sorry.');
  switch (failure) {
    case 'dropped':
      return response.destroy();
    case 'cut':
      response.writeHead(200, { 'Content-Length': 2 * CHUNK.length });
      return response.write(CHUNK, () => response.destroy());
    case 'endless': {
      response.writeHead(200);
      // Node drops the body of such an answer, so writing it would never pause.
      if (response.req.method === 'HEAD') return response.end();
      const more = () => {
        while (!response.destroyed && response.write(CHUNK));
      };
      return response.on('drain', more) && more();
    }
    case 'silent':
      return;
    case 'garbled':
      return response.writeHead(200, { 'Content-Encoding': 'gzip' }).end('not packed at all');
    case 'blocked':
      return response.writeHead(200, { 'Content-Type': 'text/html' }).end('<!doctype html><h1>Blocked</h1>');
    case 'circle':
      return response.writeHead(302, { Location: url.href }).end();
  }
}
