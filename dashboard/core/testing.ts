// What the tests of the page's features share.
import type { feature, Operations } from './feature.ts';

/** Stands in for some operations of another feature. */
export const pretend = <Door extends Operations>(
  door: ReturnType<typeof feature<Door>>,
  operations: NoInfer<Partial<Door>>,
) => door.offer(operations as Door);
