// Holds the updater library's requests to what we promise: they end when a server falls silent or never stops, and
// they do not tell which install asks.
// The library reads an answer of any length, and its time-out waits for a socket that Electron's requests do not have.
import type { EventEmitter } from 'node:events';

type UpdaterRequest = EventEmitter & { abort(): void };

interface RequestOptions {
  headers?: Record<string, unknown> | null;
}

export interface HttpExecutor {
  createRequest(options: RequestOptions, onAnswer: (answer: EventEmitter) => void): UpdaterRequest;
}

const SILENCE_MS = 60_000;
/** A feed is read as text into the memory, a Setup as bytes onto the disk. */
const MAX_TEXT = 8_000_000;
const MAX_BYTES = 2_000_000_000;

/** An id that the library makes up once and keeps for good, for releases that go to a part of the users first. */
const INSTALL_ID = 'x-user-staging-id';

function withoutInstallId(options: RequestOptions): RequestOptions {
  const { [INSTALL_ID]: _, ...headers } = options.headers ?? {};
  return { ...options, headers };
}

export function limitRequests(executor: HttpExecutor) {
  const createRequest = executor.createRequest.bind(executor);

  executor.createRequest = (options, onAnswer) => {
    const silence = setTimeout(() => giveUp('The update server did not answer.'), SILENCE_MS).unref();
    const stopWaiting = () => clearTimeout(silence);

    function giveUp(reason: string) {
      request.emit('error', new Error(reason));
      request.abort();
    }

    const request = createRequest(withoutInstallId(options), answer => {
      // The library first: it decides whether the answer is read as text.
      onAnswer(answer);
      let size = 0;
      answer.on('end', stopWaiting).on('error', stopWaiting);
      answer.on('data', (part: string | Uint8Array) => {
        silence.refresh();
        size += part.length;
        if (size > (typeof part === 'string' ? MAX_TEXT : MAX_BYTES)) giveUp('The update server sent far too much.');
      });
    });
    // The library aborts a request that is redirected.
    return request.on('abort', stopWaiting).on('error', stopWaiting);
  };
}
