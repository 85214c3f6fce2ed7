// Resolver states for the tests of the art client.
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
