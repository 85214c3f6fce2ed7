// A form's text fields, read and filled as one record.
import { byId } from '../../core/ui/dom.ts';

export const field = (id: string) => byId<HTMLInputElement>(id);

/** `ids` names each field by what it holds. */
export function textFields<Name extends string>(ids: Record<Name, string>) {
  const entries = Object.entries(ids) as [Name, string][];
  return {
    fill(texts: Partial<Record<Name, string>>) {
      for (const [name, id] of entries) field(id).value = texts[name] ?? '';
    },
    /** Without the blanks around them. */
    read: () => Object.fromEntries(entries.map(([name, id]) => [name, field(id).value.trim()])) as Record<Name, string>,
  };
}
