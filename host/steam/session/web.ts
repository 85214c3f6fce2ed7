// Requests as the signed-in user: with cookies to Steam's sites, with the access token to its Web API.
import { readText } from '../../../common/bodies.ts';
import { SERVICES } from '../../../common/services.ts';
import { YT_SEARCH_UA } from '../../web.ts';
import { NOT_LOGGED_IN_ERROR, type Query, webApiUrl } from '../web-api.ts';
import { cookieHeaderForHost } from './cookies.ts';
import { classifyRestoreError, httpFailure } from './failures.ts';
import { isCurrent, type Session, type WebSession } from './state.ts';
import { persistRotatedRefreshToken } from './store.ts';

const COOKIE_MAX_AGE_MS = 6 * 60 * 60 * 1000;
const PAGE_TIMEOUT_MS = 20_000;
/** Far above the games page of the largest library. */
const PAGE_LIMIT = 128_000_000;

/** What is known of an answer, also of one that failed. `bytes` counts characters. */
export interface PageMeta {
  status?: number;
  finalUrl?: string;
  bytes?: number;
}

function requireCurrent(session: Session, web: WebSession) {
  if (!isCurrent(session, web)) throw new Error(NOT_LOGGED_IN_ERROR);
}

/** The one step that presents the refresh token to Steam. A failure leaves the old cookies in place. */
export async function mintCookies(session: Session, web: WebSession) {
  requireCurrent(session, web);
  if (!web.tokens.refreshToken) throw new Error('No Steam session to refresh.');
  web.webCookies = await web.tokens.webCookies();
  web.webMintedAt = session.platform.clock.now();
  await persistRotatedRefreshToken(session, web);
}

export async function ensureCookies(session: Session, web: WebSession, force = false): Promise<string[]> {
  const isStale = session.platform.clock.now() - web.webMintedAt > COOKIE_MAX_AGE_MS;
  if (force || isStale || !web.webCookies.length) await mintCookies(session, web);
  requireCurrent(session, web);
  return web.webCookies;
}

/** Whether Steam gave fresh cookies. Throws when it could not be asked: being offline is no refusal. */
export const remintAfterLoginPage = (session: Session, web: WebSession) =>
  mintCookies(session, web).then(
    () => true,
    error => (classifyRestoreError(error) === 'network' ? Promise.reject(error) : false),
  );

export const getWithoutCookies = (session: Session, url: string, timeoutMs: number) =>
  session.platform.web.fetch(url, { headers: { 'User-Agent': YT_SEARCH_UA }, timeoutMs });

/** A GET, or with a form a POST. The set holds the refresh token too, so a host gets only its own cookies. */
export function sendWithCookies(session: Session, cookies: string[], url: string, form?: Record<string, string>) {
  const headers = { Cookie: cookieHeaderForHost(cookies, new URL(url).hostname), 'User-Agent': YT_SEARCH_UA };
  const post = form && {
    method: 'POST',
    headers: { ...headers, 'Content-Type': 'application/x-www-form-urlencoded' },
    body: String(new URLSearchParams(form)),
  };
  return session.platform.web.fetch(url, { headers, timeoutMs: PAGE_TIMEOUT_MS, maxBytes: PAGE_LIMIT, ...post });
}

/** Redirects are followed, so Steam's sign-in page arrives as a good answer: each reader must know it. */
export async function communityFetchText(session: Session, web: WebSession, path: string, meta: PageMeta = {}) {
  const cookies = await ensureCookies(session, web);
  const response = await sendWithCookies(session, cookies, SERVICES.steamCommunity + path);
  meta.status = response.status;
  meta.finalUrl = response.url;
  if (!response.ok) throw httpFailure(response.status);
  const text = await readText(response, PAGE_LIMIT);
  meta.bytes = text.length;
  return text;
}

async function renewAccessToken(session: Session, web: WebSession) {
  await web.tokens.refreshAccessToken().catch(() => {});
  await persistRotatedRefreshToken(session, web);
}

/** For one read's requests to the Web API: they renew the token at most once. Null when there is no token. */
export function tokenRequests(session: Session, web: WebSession) {
  let mayRenew = true;
  return async function getWithToken(path: string, query: Query, timeoutMs: number): Promise<Response | null> {
    await ensureCookies(session, web);
    const send = async (access_token = web.tokens.accessToken) =>
      access_token ? getWithoutCookies(session, webApiUrl(path, { access_token, ...query }), timeoutMs) : null;
    const response = await send();
    if (!mayRenew || (response && response.status !== 401)) return response;
    mayRenew = false;
    await renewAccessToken(session, web);
    return send();
  };
}
