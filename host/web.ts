// How the host reads the outside web on the page's behalf. Answers may be endless or not
// what they claim, so bodies are read up to a limit only.

/** The browser identity of most host requests: some services refuse anything else. */
export const YT_SEARCH_UA =
  'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/131.0.0.0 Safari/537.36';

/** A person reading English pages. */
export const READER_HEADERS = { 'User-Agent': YT_SEARCH_UA, 'Accept-Language': 'en-US,en;q=0.9' };

/** Far above any honest answer of the services we read. */
const JSON_LIMIT = 32_000_000;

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
export async function readJson(response: Response): Promise<unknown> {
  const text = await readText(response, JSON_LIMIT);
  try {
    return JSON.parse(text);
  } catch {
    throw new Error('the answer could not be read');
  }
}
