// Loads the deals when the saved ones are stale, behind a paint of what is saved.
import { valueAt } from '../../../common/records.ts';
import { art } from '../../art/api.ts';
import { diagErrText, playbackDiag } from '../../core/diag.ts';
import { missedNetwork } from '../../core/network.ts';
import { ensureAudio } from '../../core/sound/sounds.ts';
import { settings } from '../../core/stores/settings.ts';
import { isText } from '../../core/stores/shapes.ts';
import { byId } from '../../core/ui/dom.ts';
import { dealsCache, dealsSignature, holdsDeals, isDealsCacheFresh, saveDealsCache } from './cache.ts';
import { failureLines, mergeDeals, NOTHING_LOADED, statusLineFor, withPrices } from './merge.ts';
import { clearDealSgdbMisses } from './row-art.ts';
import { askForDeals, askForPrices } from './sources.ts';
import { dealsView, renderDeals, updateDealsGlow } from './view.ts';

let dealsLoading = false;
let dealsLoadedOnce = false;
/** Something that the last load asked for did not come. */
let isIncomplete = false;
/** A sign-in came while a load was under way, which had chosen its way to the wishlist without it. */
let isLoadOutdated = false;
let resolvingDealNames = false;

function showStatus(text: string) {
  byId('deals-status').textContent = text;
}

function paint() {
  renderDeals();
  updateDealsGlow();
}

/** SteamGridDB knows the names that the store left out. It is asked for one at a time. */
async function resolveDealNames() {
  if (resolvingDealNames || !settings.sgdbKey) return;
  resolvingDealNames = true;
  const entries = () => [...dealsCache.wishlist, ...dealsCache.specials];
  const nameless = entries().filter(({ appid, name }) => appid && !name);
  let isAnyFound = false;
  for (const appid of new Set(nameless.map(entry => String(entry.appid)))) {
    const name = valueAt(await art.ask.sgdbFetch(`/games/steam/${appid}`)?.catch(() => null), 'data', 'name');
    if (!isText(name) || !name) continue;
    for (const entry of entries()) if (String(entry.appid) === appid) entry.name = name;
    isAnyFound = true;
  }
  resolvingDealNames = false;
  if (!isAnyFound) return;
  saveDealsCache();
  renderDeals();
}

async function refresh() {
  const answers = await askForDeals();
  const merged = mergeDeals(dealsCache, answers);
  const prices = await askForPrices(merged.wishlist);
  const fresh = withPrices(merged, prices);
  dealsLoadedOnce = true;

  const looksDifferent = dealsSignature(fresh) !== dealsSignature(dealsCache);
  Object.assign(dealsCache, fresh);
  saveDealsCache();
  for (const line of failureLines(answers)) playbackDiag('deals', line);
  // Without credentials there is no wishlist to miss, and the deals never count as fresh.
  isIncomplete = answers.door ? fresh.at === 0 : !answers.sales.ok;
  dealsView.isStoreUnreachable = !answers.sales.ok && !holdsDeals(dealsCache);
  // Then the empty text says why, and no line should point at games that are not there.
  showStatus(dealsView.isStoreUnreachable ? '' : statusLineFor(answers, prices));
  if (looksDifferent || !holdsDeals(dealsCache)) renderDeals();
  updateDealsGlow();
}

export async function loadDeals(force = false): Promise<void> {
  if (isDealsCacheFresh() && !force) paint();
  else {
    if (dealsLoading) return;
    if (holdsDeals(dealsCache)) paint();
    dealsLoading = true;
    isLoadOutdated = false;
    clearDealSgdbMisses();
    showStatus('Checking Steam prices…');
    try {
      await refresh();
    } catch (error) {
      playbackDiag('deals', `deals load failed: ${diagErrText(error)}`);
      isIncomplete = true;
      showStatus(NOTHING_LOADED);
      return paint();
    } finally {
      dealsLoading = false;
      if (isIncomplete) missedNetwork();
    }
    if (isLoadOutdated) return loadDeals(true);
  }
  art.ask.resolveSteamArt();
  await resolveDealNames();
}

export const retryDeals = () => isIncomplete && loadDeals();

export async function invalidateDealsVerdict() {
  dealsCache.at = 0;
  saveDealsCache();
  showStatus('');
  isLoadOutdated = dealsLoading;
  if (dealsLoadedOnce) await loadDeals(true);
}

export function startDealsLoading() {
  byId('deals-refresh').addEventListener('click', () => {
    ensureAudio();
    void loadDeals(true);
  });
}
