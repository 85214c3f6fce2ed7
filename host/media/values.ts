// Reads values that come from a file, the page or an outside service, and so may be anything.
import { attempt } from '../../common/attempt.ts';
import { isRecord } from '../../common/records.ts';

export const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

export const numberOf = (value: unknown) => (Number.isFinite(Number(value)) ? Number(value) : 0);

export const fieldsOf = (value: unknown) => (isRecord(value) ? value : {});

export const itemsOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

/** The non-empty texts of a list. */
export const textsOf = (value: unknown) => itemsOf(value).map(textOf).filter(Boolean);

/** "" unless it is an http(s) address: no other scheme is ever requested or handed to the page. */
export const webUrlOf = (value: unknown) => (/^https?:\/\//i.test(textOf(value)) ? textOf(value) : '');

export const hostOf = (url: string) => attempt(() => new URL(url).hostname, '');

export const isHostBelow = (url: string, domain: string) => `.${hostOf(url)}`.endsWith(`.${domain.toLowerCase()}`);
