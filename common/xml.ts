// Texts as XML documents write them.

const ENTITIES: Record<string, string> = { lt: '<', gt: '>', quot: '"', apos: "'", amp: '&' };
const LAST_CODE_POINT = 0x10ffff;

/** What an element or an attribute says. In one pass, so that nothing is decoded twice. */
export function xmlText(raw: string): string {
  const literal = /^\s*<!\[CDATA\[([\s\S]*?)\]\]>\s*$/.exec(raw)?.[1];
  const decoded = raw.replace(/&(?:#(x[\da-fA-F]+|\d+)|(lt|gt|quot|apos|amp));/g, (whole, number, name) => {
    const codePoint = Number(`0${number}`);
    return ENTITIES[name] ?? (codePoint <= LAST_CODE_POINT ? String.fromCodePoint(codePoint) : whole);
  });
  return (literal ?? decoded).trim();
}
