// Steam's web sign-in through the `steam-session` library, for both sides of the door.
// Evened out here: the library has no time-outs, undoes a cancel, and may report one sign-in twice.
import { EventEmitter } from 'node:events';
import { Agent, type RequestOptions } from 'node:https';
import type { Socket } from 'node:net';
import type { LoginSession } from 'steam-session';
import type { SteamGuardKind, SteamLogin, SteamSignIn, SteamTokens } from '../platform.ts';
import { cookieError, loginError, noAnswer, notLoaded, refusedToken } from './steam-errors.ts';

export interface SteamSignInOptions {
  /** Lets the stand-in lead the connections to its own internet. */
  connect?(): Promise<Socket>;
  /** For each call, and for the silence on a connection. */
  timeoutMs?: number;
  /** How long Steam is asked whether the user has approved. */
  approvalTimeoutMs?: number;
}

/** The library collects an answer whole, however long. Steam's own are a few kilobytes. */
const MAX_ANSWER_BYTES = 4_000_000;

const GUARD_LABELS: Record<number, SteamGuardKind> = {
  2: 'email',
  3: 'device',
  4: 'device-confirmation',
  5: 'email-confirmation',
};

/** Steam gives a web sign-in no access token but the one in this cookie: `<SteamID>||<token>`. */
function accessTokenIn(cookies: string[]): string {
  const signIns = cookies.filter(cookie => cookie.startsWith('steamLoginSecure='));
  const cookie = signIns.find(text => /domain=\.?steamcommunity\./i.test(text)) ?? signIns[0];
  return /(?:%7C%7C|\|\|)([^;]+)/i.exec(cookie ?? '')?.[1] ?? '';
}

/** Steam knows the password as its own sign-in page sends it: without letters outside ASCII, and cut after 64. */
const asSentByPage = (password: string) => password.replace(/\P{ASCII}/gu, '').slice(0, 64);

export function createSteamSignIn({
  connect,
  timeoutMs = 20_000,
  approvalTimeoutMs = 180_000,
}: SteamSignInOptions = {}): SteamSignIn {
  /** The library polls by itself, out of reach of `inTime`: so a connection that falls silent or never stops ends too. */
  function createAgent() {
    const agent = new Agent();
    const hosts = new Set<string>();
    const open = connect ?? agent.createConnection.bind(agent);
    const createConnection = (options: RequestOptions, done: (error: Error | null, socket?: Socket) => void) => {
      hosts.add(options.host ?? '');
      (async () => (await open(options)) as Socket)().then(socket => {
        socket.setTimeout(timeoutMs, () => socket.destroy(noAnswer()));
        socket.on('data', () => socket.bytesRead > MAX_ANSWER_BYTES && socket.destroy(new Error('endless answer')));
        done(null, socket);
      }, done);
    };
    return Object.assign(agent, { createConnection, hosts }) as Agent & { hosts: Set<string> };
  }

  async function newSession(userAgent: string, agent: Agent) {
    // Loading it takes half a second, which nobody pays who never signs in.
    const { LoginSession, EAuthTokenPlatformType } = await import('steam-session').catch(error => {
      throw notLoaded(error);
    });
    return new LoginSession(EAuthTokenPlatformType.WebBrowser, { agent, userAgent });
  }

  function inTime<Value>(call: Promise<Value>, worded: (error: unknown) => Error) {
    return new Promise<Value>((resolve, reject) => {
      const timer = setTimeout(() => reject(noAnswer()), timeoutMs);
      call.then(resolve, error => reject(worded(error))).finally(() => clearTimeout(timer));
    });
  }

  function tokensOf(userAgent: string, refreshToken: string, steamId = '', accountName = ''): SteamTokens {
    const tokens = {
      refreshToken,
      accessToken: '',
      steamId,
      accountName,
      async webCookies() {
        const agent = createAgent();
        const session = await newSession(userAgent, agent);
        try {
          session.refreshToken = tokens.refreshToken;
        } catch {
          throw refusedToken();
        }
        // The sites that give the cookies are asked only once the first host has accepted the token.
        const worded = (error: unknown) => cookieError(error, agent.hosts.size > 1);
        const cookies = await inTime(session.getWebCookies(), worded).finally(() => agent.destroy());
        tokens.refreshToken = session.refreshToken;
        tokens.accessToken = accessTokenIn(cookies);
        return cookies;
      },
      refreshAccessToken: async () => void (await tokens.webCookies()),
    };
    return tokens;
  }

  function newLogin(userAgent: string): SteamLogin {
    const events = new EventEmitter();
    const agent = createAgent();
    let session: LoginSession | undefined;
    let isOver = false;

    function cancel() {
      isOver = true;
      session?.cancelLoginAttempt();
      agent.destroy();
    }

    function end(event: string, payload?: unknown) {
      if (isOver) return;
      cancel();
      if (events.listenerCount(event)) events.emit(event, payload);
    }

    async function start<Value>(begin: (session: LoginSession) => Promise<Value>) {
      const started = await newSession(userAgent, agent);
      session = started;
      started.loginTimeout = approvalTimeoutMs;
      started.on('error', error => end('error', loginError(error)));
      started.on('timeout', () => end('timeout'));
      started.on('steamGuardMachineToken', () => isOver || events.emit('machineToken', started.steamGuardMachineToken));
      // The library follows the new code by itself, and tells of it nowhere else.
      started.on('debug', (what, answer) => {
        const challenge = what === 'poll response' && answer.newChallengeUrl;
        if (challenge && !isOver) events.emit('newChallenge', challenge);
      });
      started.on('authenticated', () => {
        const { refreshToken, steamID, accountName } = started;
        end('authenticated', tokensOf(userAgent, refreshToken, steamID?.getSteamID64(), accountName));
      });
      if (isOver) throw new Error('The Steam login was cancelled.');

      // The library forgets a cancel that came while it was starting.
      const beginning = begin(started).finally(() => isOver && cancel());
      return inTime(beginning, loginError).catch(error => {
        const wasCancelled = isOver;
        cancel();
        throw wasCancelled ? new Error('The Steam login was cancelled.') : error;
      });
    }

    return {
      async withPassword({ name, password, machineToken }) {
        const { actionRequired, validActions = [] } = await start(started =>
          started.startWithCredentials({
            accountName: name,
            password: asSentByPage(password),
            steamGuardMachineToken: machineToken,
          }),
        );
        const actions = validActions.map(({ type, detail }) => ({ kind: GUARD_LABELS[type] ?? 'unknown', detail }));
        return { actionRequired, actions };
      },
      withQr: async () => (await start(started => started.startWithQR())).qrChallengeUrl ?? '',
      async submitCode(code) {
        if (!session || isOver) throw new Error('No Steam login is in progress.');
        // An approval that arrives meanwhile ends this request with the attempt.
        await inTime(session.submitSteamGuardCode(code), loginError).catch(error => {
          if (!session?.refreshToken) throw error;
        });
      },
      cancel,
      on: (event: string, listener: (...payload: never[]) => void) => void events.on(event, listener as () => void),
    };
  }

  return { newLogin, fromToken: (refreshToken, userAgent) => tokensOf(userAgent, refreshToken) };
}
