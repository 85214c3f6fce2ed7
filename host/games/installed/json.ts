/**
 * Every value inside a parsed file with its name there, outermost first and in the file's order.
 * Keeps its own list of what is ahead: a damaged file can be nested deeper than calls can.
 */
export function* walkJson(file: unknown): Generator<{ name: string; value: unknown }> {
  const ahead = [{ name: '', value: file }];
  for (let next = ahead.pop(); next; next = ahead.pop()) {
    yield next;
    const members = typeof next.value === 'object' && next.value ? Object.entries(next.value) : [];
    for (const [name, value] of members.reverse()) ahead.push({ name, value });
  }
}
