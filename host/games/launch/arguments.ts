// Splits the text of a program's arguments as Windows programs do: blanks part them, except between quotes.

/** Backslashes are special only before a quote: each pair stands for one, and an odd one keeps the quote. */
const unquoted = (word: string) =>
  word.replace(
    /(\\*)"/g,
    (_, slashes: string) => slashes.slice(0, slashes.length >> 1) + '"'.repeat(slashes.length % 2),
  );

export const splitArguments = (text: string) =>
  (text.match(/(?:\\[\\"]|"(?:\\[\\"]|[^"])*"?|[^\s"])+/g) ?? []).map(unquoted);
