// Tests for what comes out of page storage, which may hold anything.
import { isRecord } from '../../../common/records.ts';

export type Stored = Record<string, unknown>;

export const isText = (value: unknown): value is string => typeof value === 'string';
export const isBoolean = (value: unknown): value is boolean => typeof value === 'boolean';
export const isNumber = (value: unknown): value is number => Number.isFinite(value);
export const isTrue = (value: unknown): value is true => value === true;

/** One test for each field of a stored record. */
export type Shape<Kind> = { [Field in keyof Kind]-?: (value: unknown) => boolean };

/**
 * Takes a freshly read record over as its own kind. A known field of the wrong type goes, so that one
 * damaged value cannot break the page later; fields that another version has written stay.
 */
export function takeFields<Kind>(stored: Stored, shape: Shape<Kind>): Partial<Kind> {
  for (const field in shape) {
    if (stored[field] !== undefined && !shape[field](stored[field])) delete stored[field];
  }
  return stored as Partial<Kind>;
}

/** The records of a stored list that carry all the fields they need. */
export function takeList<Kind>(stored: unknown, shape: Shape<Kind>, needed: (keyof Kind)[]): Kind[] {
  const records = Array.isArray(stored) ? stored.filter(isRecord) : [];
  return records
    .map(record => takeFields(record, shape) as Kind)
    .filter(record => needed.every(field => record[field]));
}

/** The sound entries of a stored map. */
export const takeMap = <Value>(stored: unknown, accepts: (value: unknown) => value is Value) =>
  Object.fromEntries(
    Object.entries(isRecord(stored) ? stored : {}).filter((entry): entry is [string, Value] => accepts(entry[1])),
  );
