// The sign-in library fails with bare names and numbers. These are the sentences for them.
// The host tells a refused token from a passing failure by words, so only a refusal may say "invalid"
// or "expired" when cookies are asked for, and everything else there speaks of the network.

interface LibraryError {
  /** Steam's own result code. */
  eresult?: number;
  /** An HTTP status, or the system's name for a network failure. */
  code?: number | string;
  name?: string;
}

const UNREACHABLE = 'Steam could not be reached. Check your network connection and try again.';
const OUT_OF_ORDER = 'Steam or the network is having trouble right now. Please try again later.';
const WRONG_CODE = 'That Steam Guard code is not right. Check it and try again.';
const TOO_OFTEN = 'There have been too many sign-in attempts. Wait a while and try again.';
const ENDED = 'This sign-in was declined or is no longer open. Please start again.';

const LOGIN_SENTENCES: Record<number, string> = {
  5: 'Steam does not know that username and password. Check them and try again.',
  9: ENDED,
  15: ENDED,
  27: ENDED,
  29: 'This sign-in has already been approved. One moment, please.',
  65: WRONG_CODE,
  84: TOO_OFTEN,
  87: TOO_OFTEN,
  88: WRONG_CODE,
};

/** InvalidParam, AccessDenied, Revoked, Expired. */
const DEAD_TOKEN_RESULTS = [8, 15, 26, 27];

export const refusedToken = () => new Error('Steam refused the saved sign-in: it is invalid or has expired.');

/** The loader's own words hold paths, and may say "invalid" of a damaged file: that would cost the saved sign-in. */
export const notLoaded = (cause: unknown) =>
  new Error('The Steam sign-in could not be loaded. Install the app again to repair it.', { cause });

export const noAnswer = () =>
  Object.assign(new Error('Steam did not answer in time. Please try again.'), { name: 'TimeoutError' });

function passingFailure({ code, name }: LibraryError): Error {
  if (name === 'TimeoutError') return noAnswer();
  if (typeof code === 'string') return new Error(UNREACHABLE);
  return Object.assign(new Error(code === 429 ? TOO_OFTEN : OUT_OF_ORDER), code && { httpStatusCode: code });
}

export function loginError(error: unknown): Error {
  const failure = (error ?? {}) as LibraryError;
  const sentence = LOGIN_SENTENCES[failure.eresult ?? 0];
  return sentence ? new Error(sentence) : passingFailure(failure);
}

/** Of an accepted token, a site's refusal to give its cookie says nothing. */
export function cookieError(error: unknown, wasAccepted: boolean): Error {
  const failure = (error ?? {}) as LibraryError;
  const isRefused = !wasAccepted && DEAD_TOKEN_RESULTS.includes(failure.eresult ?? 0);
  return isRefused ? refusedToken() : passingFailure(failure);
}
