// How a member of a page bridge is described, and what follows from the description:
// the page's object, what crosses to the host, and the handlers the host owes.

/** `ok` true with the operation's own fields, or a failure. Failures are values, never exceptions. */
export type Answer<Fields = unknown> = ({ ok: true } & Fields) | Failure;

export interface Failure {
  ok: false;
  /** A sentence for the user or, where callers branch on it, a short code. */
  error: string;
  errorKind?: string;
  reason?: string;
  detail?: string;
  unavailable?: boolean;
}

interface FlagMember {
  kind: 'flag';
  value: true;
}

interface RequestMember<Arguments extends unknown[], Sent, Answered> {
  kind: 'request';
  /** Builds the one value that crosses to the host; what it leaves out never reaches the host. */
  pack(...args: Arguments): Sent;
  readonly answered?: Answered;
}

/** The page waits until the host has answered. */
interface ReadMember<Arguments extends unknown[], Sent, Answered> {
  kind: 'read';
  pack(...args: Arguments): Sent;
  readonly answered?: Answered;
}

interface NoticeMember {
  kind: 'notice';
}

interface PushMember<Payload> {
  kind: 'push';
  /** Makes the callback's value out of whatever arrived. */
  unpack(payload: unknown): Payload;
}

export type Member =
  | FlagMember
  // biome-ignore lint/suspicious/noExplicitAny: any member fits, whatever its arguments
  | RequestMember<any[], any, any>
  // biome-ignore lint/suspicious/noExplicitAny: any member fits, whatever its arguments
  | ReadMember<any[], any, any>
  | NoticeMember
  // biome-ignore lint/suspicious/noExplicitAny: any member fits, whatever its payload
  | PushMember<any>;

export type BridgeTable = Record<string, Member>;

/** What the page may call. */
export type PageSide<Table extends BridgeTable> = {
  [Name in keyof Table]: Table[Name] extends FlagMember
    ? true
    : Table[Name] extends RequestMember<infer Arguments, unknown, infer Answered>
      ? (...args: Arguments) => Promise<Answered>
      : Table[Name] extends ReadMember<infer Arguments, unknown, infer Answered>
        ? (...args: Arguments) => Answered
        : Table[Name] extends PushMember<infer Payload>
          ? (callback: (payload: Payload) => void) => void
          : () => void;
};

/** What the host must answer: a missing handler does not compile. */
export type HostSide<Table extends BridgeTable> = {
  [Name in keyof Table as Table[Name] extends FlagMember | PushMember<unknown>
    ? never
    : Name]: Table[Name] extends RequestMember<
    // biome-ignore lint/suspicious/noExplicitAny: the arguments stay on the page's side
    any[],
    infer Sent,
    infer Answered
  >
    ? (sent: Sent) => Answered | Promise<Answered>
    : // biome-ignore lint/suspicious/noExplicitAny: the arguments stay on the page's side
      Table[Name] extends ReadMember<any[], infer Sent, infer Answered>
      ? (sent: Sent) => Answered
      : () => void;
};

/** What the host pushes to its page, by the name of the subscription. */
export type Pushes<Table extends BridgeTable> = {
  [Name in keyof Table as Table[Name] extends PushMember<unknown> ? Name : never]: Table[Name] extends PushMember<
    infer Payload
  >
    ? Payload
    : never;
};

/** A request with one record of named fields; only these fields cross. */
export const request = <Sent extends object, Answered>(...names: (keyof Sent & string)[]) => {
  const member: RequestMember<[sent?: Partial<Sent>], Partial<Sent>, Answered> = {
    kind: 'request',
    pack: record => {
      const picked: Partial<Sent> = {};
      for (const name of names) picked[name] = record?.[name];
      return picked;
    },
  };
  return member;
};

/** A request whose record crosses as the caller wrote it. */
export const requestWhole = <Sent extends object, Answered>() => {
  const member: RequestMember<[sent?: Partial<Sent>], Partial<Sent>, Answered> = {
    kind: 'request',
    pack: record => record ?? {},
  };
  return member;
};

/** A request that takes plain values, or fills in defaults, before it crosses. */
export const requestOf =
  <Answered>() =>
  <Arguments extends unknown[], Sent>(pack: (...args: Arguments) => Sent) => {
    const member: RequestMember<Arguments, Sent, Answered> = { kind: 'request', pack };
    return member;
  };

export const readOf =
  <Answered>() =>
  <Arguments extends unknown[], Sent>(pack: (...args: Arguments) => Sent) => {
    const member: ReadMember<Arguments, Sent, Answered> = { kind: 'read', pack };
    return member;
  };

export const notice = (): NoticeMember => ({ kind: 'notice' });

export const push = <Payload>(
  unpack: (payload: unknown) => Payload = payload => payload as Payload,
): PushMember<Payload> => ({
  kind: 'push',
  unpack,
});
