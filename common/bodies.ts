// Reads the body of a web answer. Answers may be endless or not what they claim, so only up to a limit.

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
