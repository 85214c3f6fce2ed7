// Reads values that come from a file, the other process or an outside service, and so may be anything.
import { attempt } from './attempt.ts';

/** Whether a parsed value has named fields: an object, but neither null nor a list. */
export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** The records of a parsed list; none when the value is no list. `Shape` names the fields that the caller hopes for. */
export const recordsIn = <Shape = Record<string, unknown>>(value: unknown): Shape[] =>
  Array.isArray(value) ? (value.filter(isRecord) as Shape[]) : [];

/** What lies at that path in a parsed value, or undefined where the path breaks off. */
export const valueAt = (value: unknown, ...path: string[]): unknown =>
  path.reduce((outer, name) => (isRecord(outer) ? outer[name] : undefined), value);

/** Undefined for what is not JSON. */
export const parsedJson = (text: string | null): unknown => attempt(() => JSON.parse(text ?? ''));

export const fieldsOf = (value: unknown) => (isRecord(value) ? value : {});

export const itemsOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

export const numberOf = (value: unknown) => (Number.isFinite(Number(value)) ? Number(value) : 0);

export const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

export const textOrNull = (value: unknown) => textOf(value) || null;

/** The non-empty texts of a list. */
export const textsOf = (value: unknown) => itemsOf(value).map(textOf).filter(Boolean);

/** Any value as a text without the blanks around it; "" for none. */
export const trimmed = (value: unknown) => String(value ?? '').trim();

export const isDigits = (text: string) => /^\d+$/.test(text);
