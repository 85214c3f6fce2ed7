// The page's side of every bridge: which object a page gets, and how its members become calls.
import type { BridgeTable, Member } from './contract.ts';
import { DESKTOP } from './desktop.ts';
import { SETUP_API } from './setup.ts';

interface PageApi {
  /** The page's global that holds the members. */
  global: string;
  /** Stands before a member's name when it crosses, so that two bridges may use one name. */
  prefix: string;
  table: BridgeTable;
}

/** The objects our own pages may get; every other page gets none. */
export const PAGE_APIS = {
  desktop: { global: 'desktop', prefix: '', table: DESKTOP },
  setupApi: { global: 'setupApi', prefix: 'setupApi.', table: SETUP_API },
  /** The hidden page that watches the controllers may report their logo button and nothing else. */
  guidePress: { global: 'desktop', prefix: '', table: { guidePress: DESKTOP.guidePress } },
} satisfies Record<string, PageApi>;

export type PageApiName = keyof typeof PAGE_APIS;

/** How one window shell carries a call. */
interface Wire {
  request(name: string, sent: unknown): Promise<unknown>;
  read(name: string, sent: unknown): unknown;
  notice(name: string): void;
  subscribe(name: string, listener: (payload: unknown) => void): void;
}

function callOf(row: Member, name: string, wire: Wire): unknown {
  switch (row.kind) {
    case 'flag':
      return row.value;
    case 'request':
      return async (...args: unknown[]) => wire.request(name, row.pack(...args));
    case 'read':
      return (...args: unknown[]) => wire.read(name, row.pack(...args));
    case 'notice':
      return () => wire.notice(name);
    case 'push':
      return (callback: unknown) => {
        if (typeof callback === 'function') wire.subscribe(name, payload => callback(row.unpack(payload)));
      };
  }
}

export const pageObject = ({ table, prefix }: PageApi, wire: Wire): Record<string, unknown> =>
  Object.fromEntries(Object.entries(table).map(([member, row]) => [member, callOf(row, prefix + member, wire)]));

/** Whether a page with this object may make this call. */
export function mayCall(api: PageApiName, name: string): boolean {
  const { prefix, table }: PageApi = PAGE_APIS[api];
  const member = name.slice(prefix.length);
  return name.startsWith(prefix) && Object.hasOwn(table, member) && table[member]?.kind !== 'push';
}
