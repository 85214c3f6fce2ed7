// What the tests of the page's features share.
import type { feature, Operations } from './feature.ts';
import type { LibraryGame } from './stores/model.ts';

/** Stands in for some operations of another feature. */
export const pretend = <Door extends Operations>(
  door: ReturnType<typeof feature<Door>>,
  operations: NoInfer<Partial<Door>>,
) => door.offer(operations as Door);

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
