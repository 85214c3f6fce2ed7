// What a made-up service says and hears.

export interface Visit {
  url: URL;
  method: string;
  /** Names in lower case. */
  headers: Record<string, string | undefined>;
  body: string;
  /** What a service keeps between visits: made by `create` once for each pretend internet. */
  remembered<State>(create: () => State): State;
}

export interface Answer {
  status?: number;
  headers?: Record<string, string>;
  body?: string | Uint8Array;
}

export interface Service {
  /** Each with everything below it: `steamstatic.com` covers `cdn.steamstatic.com`. */
  hosts: readonly string[];
  /** Lets scripts of other sites read its answers. */
  cors?: boolean;
  /** Nothing means "not found". */
  answer(visit: Visit): Answer | null | undefined | Promise<Answer | null | undefined>;
}

export const json = (data: unknown, status = 200): Answer => ({
  status,
  headers: { 'Content-Type': 'application/json; charset=utf-8' },
  body: JSON.stringify(data),
});

export const html = (body: string, status = 200): Answer => ({
  status,
  headers: { 'Content-Type': 'text/html; charset=utf-8' },
  body,
});

export const text = (body: string): Answer => ({ headers: { 'Content-Type': 'text/plain; charset=utf-8' }, body });

/** The address may be relative, as on real sites. */
export const redirect = (location: string, status = 302): Answer => ({ status, headers: { Location: location } });

const MEDIA_TYPES: Record<string, string> = {
  jpg: 'image/jpeg',
  png: 'image/png',
  m3u8: 'application/vnd.apple.mpegurl',
  m4a: 'audio/x-m4p',
  m4s: 'video/iso.segment',
};

/** Nothing for a file that is not there. */
export const media = (bytes: Uint8Array | null, ending = 'jpg'): Answer | null =>
  bytes && { headers: { 'Content-Type': MEDIA_TYPES[ending] ?? 'image/jpeg' }, body: bytes };

/** A text that is safe between tags and inside quotes. */
export const escaped = (value: string) =>
  value.replace(/[&<>"]/g, sign => ({ '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' })[sign] ?? sign);
