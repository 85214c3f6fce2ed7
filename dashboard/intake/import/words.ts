// Counts as the import cards word them.
import { counted } from '../../../common/words.ts';

/** "1 game was", "2 games were". */
export const countedWere = (count: number, one: string) => counted(count, `${one} was`, `${one}s were`);

/** The sentence with which an import's summary ends; "" when everything new was ticked. */
export function leftUnselected(found: readonly { selected?: boolean }[], noun: string) {
  const count = found.filter(({ selected }) => selected === false).length;
  return count > 0 ? ` ${countedWere(count, `new ${noun}`)} left unselected.` : '';
}

export const pressImport = (newCount: number) => (newCount > 0 ? ' Press “Import” to add the new ones.' : '');

export const byName = (a: { name: string }, b: { name: string }) => a.name.localeCompare(b.name);
