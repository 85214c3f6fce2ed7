// Knows whether there is a network again, and announces `networkBack` to all that failed without one.
// The browser's own `online` tells too little: a PC on a cable has a network long before its router has the internet.
import { SERVICES } from '../../common/services.ts';
import { MINUTE_MS } from '../../common/units.ts';
import { coalesced } from './coalesced.ts';
import { askHost } from './desktop.ts';
import { announce } from './events.ts';

/** Small, and needs no key. */
const ANY_ANSWER = `${SERVICES.steamApi}/ISteamWebAPIUtil/GetServerInfo/v1/`;

/** Many pictures may fail one after another. */
const BURST_MS = 1000;
/** Doubled after each look in vain. */
const FIRST_PAUSE_MS = 15_000;
const LONGEST_PAUSE_MS = 5 * MINUTE_MS;

let isLooking = false;
let nextLook: ReturnType<typeof setTimeout> | undefined;

/** A refusal is an answer too. */
async function isThere() {
  const answer = await askHost('fetchText', { url: ANY_ANSWER });
  return Boolean(answer?.status);
}

function lookIn(pauseMs: number) {
  isLooking = true;
  clearTimeout(nextLook);
  const look = setTimeout(async () => {
    const isBack = await isThere();
    // Without a network the answer may take long, and meanwhile the browser may have told of one.
    if (look !== nextLook) return;
    if (!isBack) return lookIn(Math.min(2 * pauseMs, LONGEST_PAUSE_MS));
    isLooking = false;
    announce('networkBack');
  }, pauseMs);
  nextLook = look;
}

async function lookNow() {
  if (isLooking) return;
  isLooking = true;
  if (await isThere()) isLooking = false;
  else lookIn(FIRST_PAUSE_MS);
}

/**
 * For whoever got no answer, and listens for `networkBack`. That comes only if the network was really away:
 * a single service that is down or blocked is its own asker's business.
 */
export const missedNetwork = coalesced(lookNow, BURST_MS);

function onOnline() {
  announce('networkBack');
  // The first requests over a new connection often still fail.
  lookIn(FIRST_PAUSE_MS);
}

export const watchNetwork = () => addEventListener('online', onOnline);
