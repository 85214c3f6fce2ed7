// Counts as the import cards word them.

/** "1 game", "2 games". */
export const counted = (count: number, one: string, many = `${one}s`) => `${count} ${count === 1 ? one : many}`;

/** "1 game was", "2 games were". */
export const countedWere = (count: number, one: string) => counted(count, `${one} was`, `${one}s were`);

/** The sentence with which an import's summary ends; "" when everything new was taken. */
export const leftUnselected = (count: number, noun: string) =>
  count > 0 ? ` ${countedWere(count, `new ${noun}`)} left unselected.` : '';

export const pressImport = (newCount: number) => (newCount > 0 ? ' Press “Import” to add the new ones.' : '');

export const byName = (a: { name: string }, b: { name: string }) => a.name.localeCompare(b.name);
