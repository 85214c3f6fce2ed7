// What the art client's tests share: resolver states, and a host that only records what it is asked.
// Import it before the page's modules, which look for the host while they load.
import type { ArtSlot, ArtSlotName, ArtState } from '../../bridge/media.ts';

/** A slot given as text is settled on that Steam picture; one that is left out is still open. */
export function stateOf(key: string, slots: Partial<Record<ArtSlotName, string | Partial<ArtSlot>>>): ArtState {
  const slotOf = (given: string | Partial<ArtSlot> = {}): ArtSlot => ({
    url: '',
    source: 'none',
    settled: false,
    optimistic: false,
    ...(typeof given === 'string' ? { url: given, source: given ? 'steam' : 'none', settled: true } : given),
  });
  return {
    games: { [key]: { grid: slotOf(slots.grid), hero: slotOf(slots.hero), logo: slotOf(slots.logo) } },
    byAppid: {},
  };
}

const calls: [name: string, argument: unknown][] = [];

/** The host's answers by operation; without one it says `ok`. */
export const answers: Record<string, (...args: never[]) => unknown> = {};

/** What an operation was called with since the last look. */
export function takeCalls<Argument>(name: string): Argument[] {
  const taken = calls.filter(([called]) => called === name);
  calls.splice(0, calls.length, ...calls.filter(([called]) => called !== name));
  return taken.map(([, argument]) => argument as Argument);
}

const operation =
  (name: string) =>
  (...args: never[]) => {
    calls.push([name, args[0]]);
    return answers[name]?.(...args) ?? { ok: true };
  };

Object.assign(globalThis, { desktop: new Proxy({}, { get: (_, name: string) => operation(name) }) });
