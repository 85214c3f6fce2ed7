// Answers `pinasset://pin/<key>/<file>` from disk. Every miss is a 404, after which the page takes its normal path.
import { posix } from 'node:path';
import type { Files, SchemeAnswer, SchemeRequest } from '../../../platform/platform.ts';
import { pictureTypeOf } from '../pictures.ts';
import type { PinStore } from './store.ts';

/** As much as a file's first bytes may tell about its kind. */
const HEAD_BYTES = 512;
const STREAM_TYPES: Record<string, string> = { '.m3u8': 'application/vnd.apple.mpegurl', '.ts': 'video/mp2t' };

const refusal = (status: number, text: string): SchemeAnswer => ({ status, headers: {}, body: Buffer.from(text) });

/** A preview has one name, whatever format its service chose. */
function audioTypeOf(head: Uint8Array): string {
  const start = Buffer.from(head).toString('latin1');
  if (start.startsWith('RIFF')) return 'audio/wav';
  return start.startsWith('ID3') || head[0] === 255 ? 'audio/mpeg' : 'audio/mp4';
}

/** The one range that is asked for; null for everything else, which gets the whole file. */
function rangeOf(header: string, size: number) {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(header.trim()) ?? [];
  if (!first && !last) return null;
  const start = first ? Number(first) : Math.max(0, size - Number(last));
  const end = first && last ? Math.min(Number(last), size - 1) : size - 1;
  return start <= end ? { start, end } : null;
}

export function createPinScheme(files: Files, resolveFile: PinStore['resolveFile']) {
  async function contentTypeOf(file: string, path: string) {
    const ext = posix.extname(file);
    if (STREAM_TYPES[ext]) return STREAM_TYPES[ext];
    const head = await files.readRange(path, 0, HEAD_BYTES).catch(() => new Uint8Array());
    return ext === '.m4a' ? audioTypeOf(head) : pictureTypeOf(ext, head);
  }

  async function answer({ url, headers: asked }: Pick<SchemeRequest, 'url' | 'headers'>): Promise<SchemeAnswer> {
    const { hostname, pathname } = new URL(url);
    const [key = '', file = '', ...more] = pathname.split('/').filter(Boolean).map(decodeURIComponent);
    const found = hostname === 'pin' && !more.length ? resolveFile(key, file) : null;
    if (!found) return refusal(404, 'not found');

    const { path, size } = found;
    const range = rangeOf(asked.range ?? '', size);
    const body = await (range
      ? files.readRange(path, range.start, range.end - range.start + 1)
      : files.readBytes(path));
    const headers = {
      'Content-Type': await contentTypeOf(file, path),
      'Cache-Control': 'no-store',
      'Access-Control-Allow-Origin': '*',
      'Accept-Ranges': 'bytes',
      'Content-Length': String(body.length),
      ...(range && { 'Content-Range': `bytes ${range.start}-${range.end}/${size}` }),
    };
    return { status: range ? 206 : 200, headers, body };
  }

  return (request: Pick<SchemeRequest, 'url' | 'headers'>) => answer(request).catch(() => refusal(500, 'error'));
}
