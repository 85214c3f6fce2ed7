// Imports the Steam library, whoever asks: one run at a time, at most one more behind it, and a standing schedule.
import type { OwnedGame } from '../../../bridge/steam.ts';
import { isRecent } from '../../../common/units.ts';
import { messageOf } from '../../../common/words.ts';
import { playbackDiag } from '../../core/diag.ts';
import { on } from '../../core/events.ts';
import { GAMES } from '../../core/stores/library.ts';
import { settings } from '../../core/stores/settings.ts';
import { steamDoorConfigured, steamSync } from '../../core/stores/steam-sync.ts';
import { byId } from '../../core/ui/dom.ts';
import { toast } from '../../core/ui/toast.ts';
import type { ImportReason } from '../api.ts';
import { NO_PAGE, wizard } from '../wizard/place.ts';
import { applySteamGames } from './merge.ts';
import { openRoutes } from './routes.ts';
import { updateSteamStatus } from './status.ts';

const BOOT_DELAY_MS = 4000;
const STEAM_SYNC_INTERVAL_MS = 30 * 60_000;
const STEAM_SYNC_STALE_MS = 15 * 60_000;

/** Nobody asked for these runs: they show no toast and no failure. */
const BACKGROUND_REASONS: ImportReason[] = ['boot', 'timer', 'focus'];

const STEAM_FAMILY_NOTE =
  'Steam does not pass family-shared games to other apps, so a borrowed game appears here on its own once it is ' +
  'installed on this PC; a borrowed game that is not installed can be added by hand from Game Import.';

let steamAutoImportInFlight = false;
let steamAutoImportAgain = false;
/** The wizard page that the latest start came from. */
let steamAutoImportHomeStep = NO_PAGE;
let steamBootSyncDone = false;

function setAutoImportStatus(message: string) {
  updateSteamStatus(message);
  if (wizard.wizStep === NO_PAGE || wizard.wizStep !== steamAutoImportHomeStep) return;
  for (const id of ['wiz-autoimport-status', 'wiz2-steam-status']) byId(id).textContent = message;
}

/** The first list that a route delivers; rejects with every route's own reason. */
async function loadOwnedGames(): Promise<OwnedGame[]> {
  const failures: string[] = [];
  for (const { label, load } of openRoutes()) {
    try {
      return await load();
    } catch (error) {
      failures.push(`${label}: ${messageOf(error)}`);
    }
  }
  throw new Error(failures.join(' '));
}

async function runImport(isBackground: boolean) {
  const sizeBefore = GAMES.length;
  let list: OwnedGame[] | undefined;
  try {
    list = await loadOwnedGames();
    applySteamGames(list);
    if (!isBackground) toast('Steam library synced.');
    const growth = GAMES.length - sizeBefore;
    const gained = growth > 0 ? ` (${growth} new to your library)` : '';
    setAutoImportStatus(`Imported ${list.length} games from Steam${gained}. ${STEAM_FAMILY_NOTE}`);
  } catch (error) {
    playbackDiag(
      'library',
      `Steam import failed ${list ? 'in the merge' : 'on every route tried'}: ${messageOf(error)}`,
    );
    if (!isBackground) setAutoImportStatus(`Steam library import did not finish. ${messageOf(error)}`);
  }
}

/** Does nothing without a key or a sign-in. Never rejects. */
export async function autoImportSteamLibrary(reason: ImportReason): Promise<void> {
  if (!steamDoorConfigured()) return;
  if (reason === 'signin' || reason === 'boot') steamBootSyncDone = true;
  steamAutoImportHomeStep = wizard.wizStep;
  setAutoImportStatus('Importing your Steam library…');
  if (steamAutoImportInFlight) {
    steamAutoImportAgain = true;
    return;
  }

  steamAutoImportInFlight = true;
  await runImport(BACKGROUND_REASONS.includes(reason));
  steamAutoImportInFlight = false;
  if (!steamAutoImportAgain) return;
  steamAutoImportAgain = false;
  await autoImportSteamLibrary('queued');
}

/** Only a list that was taken in moves this clock: after a failure, every return to the window tries again. */
function steamSyncStale(): boolean {
  const lastSyncAt = steamSync.steamLastSyncAt || Date.parse(settings.steamLastSync) || 0;
  return !isRecent(lastSyncAt, STEAM_SYNC_STALE_MS);
}

export function startSteamSyncSchedule() {
  // A sign-in that was restored before this has imported the library already.
  setTimeout(() => steamBootSyncDone || autoImportSteamLibrary('boot'), BOOT_DELAY_MS);
  setInterval(() => autoImportSteamLibrary('timer'), STEAM_SYNC_INTERVAL_MS);
  on('userBack', () => steamSyncStale() && autoImportSteamLibrary('focus'));
}
