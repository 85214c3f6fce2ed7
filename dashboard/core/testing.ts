// What the tests of the page's features share.
import type { feature, Operations } from './feature.ts';
import type { LibraryGame } from './stores/model.ts';

/** Stands in for some operations of another feature. */
export const pretend = <Door extends Operations>(
  door: ReturnType<typeof feature<Door>>,
  operations: NoInfer<Partial<Door>>,
) => door.offer(operations as Door);

/** An element's text and classes, for code that runs without a page. */
export function pretendElement() {
  const classes = new Set<string>();
  const add = (name: string) => void classes.add(name);
  const remove = (name: string) => void classes.delete(name);
  const contains = (name: string) => classes.has(name);
  const toggle = (name: string, isOn = !contains(name)) => (isOn ? add(name) : remove(name));
  return { textContent: '', classList: { add, remove, contains, toggle } };
}

/** A key that is a number is the game's Steam app id too. */
export const gameOf = (key: string | number, more: Partial<LibraryGame> = {}): LibraryGame => ({
  key: String(key),
  title: `Game ${key}`,
  appid: Number(key) || null,
  hours: '',
  platform: 'steam',
  installed: false,
  rating: 0,
  cover: true,
  ...more,
});
