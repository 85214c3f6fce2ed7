/** Whether a parsed value has named fields: an object, but neither null nor a list. */
export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** The records of a parsed list; none when the value is no list. `Shape` names the fields that the caller hopes for. */
export const recordsIn = <Shape = Record<string, unknown>>(value: unknown): Shape[] =>
  Array.isArray(value) ? (value.filter(isRecord) as Shape[]) : [];

/** What lies at that path in a parsed value, or undefined where the path breaks off. */
export const valueAt = (value: unknown, ...path: string[]): unknown =>
  path.reduce((outer, name) => (isRecord(outer) ? outer[name] : undefined), value);
