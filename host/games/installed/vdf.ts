// Reads Valve's key-value text format, in which Steam keeps its records.
// Damaged text gives the members that can still be made out.

/** Keys as written; whole numbers come first, in rising order. */
interface VdfBlock {
  [key: string]: string | VdfBlock | undefined;
}

const OPEN = Symbol('{');
const CLOSE = Symbol('}');
/** A quoted text or a brace; everything else in a file is decoration. */
type VdfToken = string | typeof OPEN | typeof CLOSE;

const BRACES: Record<string, VdfToken> = { '{': OPEN, '}': CLOSE };

function tokenizeVdf(text: string): VdfToken[] {
  const tokens: VdfToken[] = [];
  let at = 0;
  while (at < text.length) {
    const char = text.charAt(at);
    if (char === '"') {
      let end = at + 1;
      while (end < text.length && text[end] !== '"') end += text[end] === '\\' ? 2 : 1;
      tokens.push(text.slice(at + 1, end).replace(/\\([\s\S])/g, '$1'));
      at = end + 1;
    } else if (text.startsWith('//', at)) {
      const lineEnd = text.indexOf('\n', at);
      at = lineEnd < 0 ? text.length : lineEnd;
    } else {
      const brace = BRACES[char];
      if (brace) tokens.push(brace);
      at++;
    }
  }
  return tokens;
}

const newBlock = (): VdfBlock => Object.create(null);

export function parseVdf(text: string | null): VdfBlock {
  const file = newBlock();
  const tokens = tokenizeVdf(text ?? '');
  const around: VdfBlock[] = [];
  let block = file;
  for (let at = 0; at < tokens.length; at++) {
    const key = tokens[at];
    if (key === CLOSE) {
      const outer = around.pop();
      if (!outer) break;
      block = outer;
    }
    if (typeof key !== 'string') continue;
    const value = tokens[++at];
    if (value === OPEN) {
      const inner = newBlock();
      block[key] = inner;
      around.push(block);
      block = inner;
    } else if (value !== undefined) {
      block[key] = value === CLOSE ? '}' : value;
    }
  }
  return file;
}

export const isBlock = (value: string | VdfBlock | undefined): value is VdfBlock => typeof value === 'object';

/** The first of these members that is a block. */
export const innerBlock = (block: VdfBlock, ...keys: string[]): VdfBlock =>
  keys.map(key => block[key]).find(isBlock) ?? newBlock();

/** The first of these members that is a non-empty text. */
export const innerText = (block: VdfBlock, ...keys: string[]): string =>
  keys.map(key => block[key]).find((value): value is string => typeof value === 'string' && value !== '') ?? '';
