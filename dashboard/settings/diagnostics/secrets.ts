// The last guard before the diagnostics leave the app: an error message may quote an address or a header whole.

const HIDDEN = '(hidden)';

/** A shorter text is no real key, and would be found inside ordinary words. */
const SHORTEST_KEY = 8;

/** The first group of each is what stays. */
const SECRET_PATTERNS = [
  /([?&](?:\w*key|auth|code|sig|signature)=)[^\s&"']+/gi,
  /((?:token|password|secret|sessionid|steamLogin\w*|steamRefresh\w*)(?:=|"\s*:\s*"))[^\s&;"']+/gi,
  /(\b(?:cookie|authorization)"?: *)\S.*/gi,
  /(\bBearer +)[\w.~+/=-]{8,}/gi,
  /(:\/\/)[^\s/@:]+:[^\s/@]+(?=@)/g,
  // JSON web tokens, which Steam's sessions are, and GitHub's tokens
  /()ey[\w-]{10,}\.[\w-]{10,}\.[\w-]+/g,
  /()\b(?:gh[pousr]|github_pat)_\w{20,}/g,
];

export function withoutSecrets(text: string, keys: string[]): string {
  let safe = text;
  for (const key of keys) if (key.length >= SHORTEST_KEY) safe = safe.replaceAll(key, HIDDEN);
  for (const pattern of SECRET_PATTERNS) safe = safe.replace(pattern, `$1${HIDDEN}`);
  return safe;
}
