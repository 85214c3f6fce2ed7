// Steam's sign-in protocol: password, Steam Guard, QR code with a phone that approves, and the cookies of its sites.
import { constants, generateKeyPairSync, type KeyObject, privateDecrypt, randomInt } from 'node:crypto';
import { PLAYER } from '../../../catalog.ts';
import { type Answer, json, type Service, type Visit } from '../../answers.ts';
import { GUARD, PRETEND_LOGIN, type PretendSteam, pretendSteam } from './state.ts';
import { issueToken, isTokenFor } from './tokens.ts';

/**
 * These numbers travel in the X-EResult header for the methods of IAuthenticationService, and
 * inside the JSON for the cookie steps.
 */
const RESULT = {
  ok: 1,
  wrongPassword: 5,
  badParam: 8,
  notFound: 9,
  denied: 15,
  wrongMail: 65,
  tooOften: 84,
  wrongCode: 88,
};
/**
 * finalizeLogin draws up one transfer for each of these sites, and setToken then gives each site a
 * token of its own.
 */
const COOKIE_HOSTS = ['store.steampowered.com', 'steamcommunity.com', 'help.steampowered.com'];
const MOST_WRONG_PASSWORDS = 5;

let keys: { publicKey: KeyObject; privateKey: KeyObject } | undefined;
/**
 * The pair is made at the first need and kept for the whole process. The key handed out must
 * belong to the pair that later decrypts, so a new pair for each call would make passwords
 * unreadable.
 */
const passwordKeys = () => (keys ??= generateKeyPairSync('rsa', { modulusLength: 2048 }));

/** Node no longer removes this kind of padding by itself. */
function passwordOf(encrypted: string) {
  const key = { key: passwordKeys().privateKey, padding: constants.RSA_NO_PADDING };
  const padded = privateDecrypt(key, Buffer.from(encrypted, 'base64'));
  // The block is a zero, a two, filler without zeros, a zero and then the password. The search
  // starts at 2 to skip the leading zero. Shortened to 00 02 a7 3c 00 6d, it finds 4, and the
  // password starts at 5.
  return padded.subarray(padded.indexOf(0, 2) + 1).toString();
}

/**
 * Both ways of signing in start here. The attempt is stored under its client id, and the later
 * calls find it by that id alone.
 */
function begin(steam: PretendSteam, guards: number[]) {
  const client_id = String(randomInt(2 ** 47));
  // Without approval by phone the time is Infinity, so polling waits until a right code sets it to
  // 0. Guard kind "none" sets 0 at once, and the first poll succeeds.
  const byPhone = guards.includes(GUARD.deviceConfirmation) ? Date.now() + steam.phoneApprovesAfterMs : Infinity;
  steam.attempts.set(client_id, { approvedAt: guards.includes(GUARD.none) ? 0 : byPhone });
  const allowed_confirmations = guards.map(confirmation_type => ({
    confirmation_type,
    associated_message: confirmation_type === GUARD.emailCode ? 'larkpost.example' : undefined,
  }));
  return { client_id, request_id: Buffer.from(client_id), interval: steam.pollSeconds, allowed_confirmations };
}

const challengeOf = (clientId: string) => `https://s.team/q/1/${clientId}`;

/** The attempt goes on under another id, which is what the new code names. */
function renewQrCode({ attempts }: PretendSteam, clientId: string, approvedAt: number) {
  const new_client_id = String(randomInt(2 ** 47));
  attempts.delete(clientId);
  attempts.set(new_client_id, { approvedAt, qrCodeFrom: Date.now() });
  return { new_client_id, new_challenge_url: challengeOf(new_client_id) };
}

type Asked = Record<'account_name' | 'encrypted_password' | 'client_id' | 'code', string>;

/** A number is a refusal. */
const METHODS: Record<string, (asked: Asked, steam: PretendSteam) => object | number> = {
  GetPasswordRSAPublicKey: () => ({
    publickey_mod: Buffer.from(passwordKeys().publicKey.export({ format: 'jwk' }).n ?? '', 'base64url').toString('hex'),
    publickey_exp: '010001',
    timestamp: '1',
  }),
  BeginAuthSessionViaCredentials({ account_name, encrypted_password }, steam) {
    // Stands before the password check, so after five wrong tries even the right password is
    // refused.
    if (steam.wrongPasswords >= MOST_WRONG_PASSWORDS) return RESULT.tooOften;
    const isKnown = account_name.toLowerCase() === PRETEND_LOGIN.accountName;
    // The name is tested first, so nothing is decrypted for an unknown account. An unknown name
    // and a wrong password get the same answer and count alike.
    if (isKnown && passwordOf(encrypted_password) === steam.password) {
      return { ...begin(steam, steam.guards), steamid: PLAYER.steamId };
    }
    steam.wrongPasswords++;
    return RESULT.wrongPassword;
  },
  BeginAuthSessionViaQR(_, steam) {
    const begun = begin(steam, [GUARD.deviceConfirmation]);
    // begin has just stored this attempt, and the time is added to that same object. Attempts by
    // password have no such time and so do not grow old.
    Object.assign(steam.attempts.get(begun.client_id) ?? {}, { qrCodeFrom: Date.now() });
    return { ...begun, challenge_url: challengeOf(begun.client_id), version: 1 };
  },
  UpdateAuthSessionWithSteamGuardCode({ client_id, code }, { attempts, guards }) {
    if (!attempts.has(String(client_id))) return RESULT.notFound;
    // One code serves for mail and for the phone's generator; only the refusal differs by guard. A
    // wrong code leaves the attempt as it was, so another can be tried.
    if (code !== PRETEND_LOGIN.guardCode) return guards.includes(GUARD.emailCode) ? RESULT.wrongMail : RESULT.wrongCode;
    attempts.set(String(client_id), { approvedAt: 0 });
    return {};
  },
  PollAuthSessionStatus({ client_id }, steam) {
    const attempt = steam.attempts.get(String(client_id));
    if (!attempt) return RESULT.notFound;
    const { approvedAt, qrCodeFrom = Infinity } = attempt;
    // While approval is outstanding the reply is empty, which tells the client to poll on, or
    // names a new QR code once the old one has run out.
    if (Date.now() < approvedAt) {
      const isOld = Date.now() > qrCodeFrom + steam.qrCodeLastsMs;
      return isOld ? renewQrCode(steam, String(client_id), approvedAt) : {};
    }
    // A finished sign-in ends the state of being signed out everywhere; otherwise finalizeLogin
    // would refuse the token issued just below.
    steam.isRevoked = false;
    return {
      refresh_token: issueToken('web', 'renew', 'derive'),
      account_name: PRETEND_LOGIN.accountName,
      new_guard_data: steam.guards.includes(GUARD.emailCode) ? issueToken('machine') : undefined,
    };
  },
  GenerateAccessTokenForApp: () => RESULT.denied,
};

/**
 * Response does the parsing, so the content type has to go along: a multipart body can only be
 * split with the boundary named there. Other methods are read from the query, and a missing field
 * gives an empty string.
 */
async function formOf({ method, url, body, headers }: Visit) {
  const type = { 'Content-Type': headers['content-type'] ?? '' };
  const form = method === 'POST' ? await new Response(body, { headers: type }).formData() : url.searchParams;
  return (name: string) => String(form.get(name) ?? '');
}

async function authenticate(visit: Visit, name: string): Promise<Answer | undefined> {
  const method = METHODS[name];
  if (!method) return;
  // Loaded only when a known method is called, so the other answers do not need the package.
  const { getProtoForMethod } = await import('steam-session/dist/protobufs.js');
  const { request, response } = getProtoForMethod('Authentication', name);
  const asked = request.decode(Buffer.from((await formOf(visit))('input_protobuf_encoded'), 'base64'));
  const answer = method(asked, visit.remembered(pretendSteam));
  if (typeof answer === 'number') return { headers: { 'X-EResult': String(answer) } };
  return { headers: { 'X-EResult': String(RESULT.ok) }, body: response.encode(answer).finish() };
}

function withCookie(answer: Answer, name: string, token: string): Answer {
  // The two encoded bars part the steamid from the token; communityToken decodes the cookie and
  // splits it there.
  const cookie = `${name}=${PLAYER.steamId}%7C%7C${token}; Path=/; Secure; HttpOnly; SameSite=None`;
  return { ...answer, headers: { ...answer.headers, 'Set-Cookie': cookie } };
}

/** Takes the refresh token, and sends the browser round the sites to collect a cookie from each. */
async function finalizeLogin(visit: Visit): Promise<Answer> {
  const token = (await formOf(visit))('nonce');
  // The refresh token from polling has this audience. Transfer tokens and the sites' cookies lack
  // it and are refused.
  if (!isTokenFor(token, 'derive')) return json({ success: false, error: RESULT.badParam });
  if (visit.remembered(pretendSteam).isRevoked) return json({ success: false, error: RESULT.denied });
  const transfer_info = COOKIE_HOSTS.map(host => ({
    url: `https://${host}/login/settoken`,
    params: { nonce: issueToken('transfer') },
  }));
  return withCookie(json({ steamID: PLAYER.steamId, transfer_info }), 'steamRefresh_steam', token);
}

async function setToken(visit: Visit): Promise<Answer> {
  if (!isTokenFor((await formOf(visit))('nonce'), 'transfer')) return json({ result: RESULT.badParam });
  // The audience names the visited host. isAccessToken asks for the one of steamcommunity.com, so
  // a cookie issued for the store does not open the community's pages.
  return withCookie(json({ result: RESULT.ok }), 'steamLoginSecure', issueToken(`web:${visit.url.hostname}`));
}

export const steamSignIn: Service = {
  hosts: ['steampowered.com', 'steamcommunity.com'],
  answer(visit) {
    const { pathname } = visit.url;
    // Of "/IAuthenticationService/PollAuthSessionStatus/v1" the second and third parts are taken,
    // and the version behind them is not looked at.
    const [, service, method = ''] = pathname.split('/');
    if (service === 'IAuthenticationService') return authenticate(visit, method);
    if (pathname === '/jwt/finalizelogin') return finalizeLogin(visit);
    if (pathname === '/jwt/checkdevice') return json({ success: false, result: RESULT.badParam });
    // steamOwnPages answers whatever begins with "/login/" on the community's host, so this
    // service has to get the request before it.
    if (pathname === '/login/settoken') return setToken(visit);
  },
};
