// Reads the body of a web answer. Answers may be endless or not what they claim, so only up to a limit.

/** Far above the usual answers of the services we read. Dozens may be under way at once. */
const JSON_LIMIT = 6_000_000;

/** For the games of one account, which may be tens of thousands. */
export const LIBRARY_LIMIT = 32_000_000;

/** The first `limit` characters of the body; the rest is never transferred. */
export async function readText(response: Response, limit: number): Promise<string> {
  if (!response.body) return '';
  const reader = response.body.getReader();
  const decoder = new TextDecoder();
  const parts: string[] = [];
  for (let length = 0; length < limit; ) {
    const { done, value } = await reader.read();
    const text = done ? decoder.decode() : decoder.decode(value, { stream: true });
    parts.push(text);
    length += text.length;
    if (done) return parts.join('').slice(0, limit);
  }
  reader.cancel().catch(() => {});
  return parts.join('').slice(0, limit);
}

/** The parsed body. The parser's own words would carry pieces of the answer into messages and logs. */
export async function readJson(response: Response, limit = JSON_LIMIT): Promise<unknown> {
  const text = await readText(response, limit);
  try {
    return JSON.parse(text);
  } catch {
    throw new Error('the answer could not be read');
  }
}

/** Frees the connection of an answer that nobody will read. */
export const discardBody = (response: Response) => void response.body?.cancel().catch(() => {});
