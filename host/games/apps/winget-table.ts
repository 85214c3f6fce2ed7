// Reads the table that winget prints for a search.

interface CatalogRow {
  name: string;
  id: string;
}

/** Chinese, Japanese and Korean letters take two places of the console. */
const WIDE = /[\u1100-\u115f\u2e80-\ua4cf\uac00-\ud7a3\uf900-\ufaff\uff01-\uff60]/g;
const FILLER = '\0';

/** One character for each place, so that a position in the text is a column. */
const byPlaces = (line: string) => line.replace(WIDE, `$&${FILLER}`);

/**
 * A column is as wide as its longest cell and one blank, so only the header tells where the ids begin.
 * Its words are in Windows' own language, and a progress spinner may stand before it.
 */
export function wingetRows(output: string): CatalogRow[] {
  const lines = output.split(/[\r\n]+/).map(byPlaces);
  const rule = lines.findLastIndex(line => /^-{3,}\s*$/.test(line));
  const idColumn = /^\S+\s+/.exec(lines[rule - 1] ?? '')?.[0].length;
  if (!idColumn) return [];
  return lines.slice(rule + 1).flatMap(line => {
    const name = line.slice(0, idColumn).replaceAll(FILLER, '').trim();
    const id = /^ (\S+)\s+\S/.exec(line.slice(idColumn - 1))?.[1]?.replaceAll(FILLER, '') ?? '';
    // Every id is a publisher and a name with a dot between; notices below the table have none there.
    return name && id.slice(1, -1).includes('.') ? [{ name, id }] : [];
  });
}
