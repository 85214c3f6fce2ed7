// The pretend Steam's tokens. They prove themselves, so a stored sign-in outlives the pretend internet that gave it.
import { createHash, randomUUID } from 'node:crypto';
import { PLAYER } from '../../../catalog.ts';
import type { Visit } from '../../answers.ts';
import { pretendSteam } from './state.ts';

/** With blanks, as Steam writes it: its tokens begin "eyA", not "eyJ". */
const encoded = (record: object) =>
  Buffer.from(JSON.stringify(record, null, 1).replace(/\n */g, ' ')).toString('base64url');
const signature = (claims: string) => createHash('sha256').update(claims).digest('base64url');

export function issueToken(...audiences: string[]): string {
  const claims = encoded({ iss: 'steam', sub: PLAYER.steamId, aud: audiences, at: Date.now(), jti: randomUUID() });
  return `${encoded({ typ: 'JWT', alg: 'EdDSA' })}.${claims}.${signature(claims)}`;
}

/** Whether the token is ours, is meant for that audience, and is not older than `notBefore`. */
export function isTokenFor(token: string, audience: string, notBefore = 0): boolean {
  const [, claims = '', signed] = token.split('.');
  if (signed !== signature(claims)) return false;
  const { aud, at } = JSON.parse(Buffer.from(claims, 'base64url').toString());
  return aud.includes(audience) && at >= notBefore;
}

export function isAccessToken(token: string, { remembered }: Visit): boolean {
  const { isRevoked, sessionsValidFrom } = remembered(pretendSteam);
  return !isRevoked && isTokenFor(token, 'web:steamcommunity.com', sessionsValidFrom);
}

export const cookieOf = ({ headers }: Visit, name: string) =>
  decodeURIComponent(new RegExp(`(?:^|; )${name}=([^;]*)`).exec(headers.cookie ?? '')?.[1] ?? '');

/** The visitor's token on the community site. It takes nothing but a header as a browser would send it. */
export function communityToken(visit: Visit): string | null {
  const [, token = ''] = cookieOf(visit, 'steamLoginSecure').split('||');
  return isAccessToken(token, visit) && !cookieOf(visit, 'Domain') ? token : null;
}
