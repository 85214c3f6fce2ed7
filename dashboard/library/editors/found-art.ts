// Pictures, a trailer and news for games from outside Steam, by the Steam app of the same name.
import { art } from '../../art/api.ts';
import { customGames, type FoundArt, GAMES, setCustomArt } from '../../core/stores/library.ts';
import type { CustomGameRecord, LibraryGame } from '../../core/stores/model.ts';
import { settings } from '../../core/stores/settings.ts';
import { intake } from '../../intake/api.ts';
import { players } from '../../players/api.ts';

/** What the user has chosen meanwhile stays. */
export async function findArt(record: CustomGameRecord, game: LibraryGame) {
  const found = await intake.ask.enrichImportedGame({ name: record.name, launcher: 'other' })?.catch(() => null);
  if (!found) return;
  const missing: FoundArt = {};
  if (found.coverUrl && !record.coverUrl) missing.coverUrl = found.coverUrl;
  if (found.heroUrl && !record.heroUrl) missing.heroUrl = found.heroUrl;
  if (found.steamAppid !== record.steamAppid && !record.steamAppid) missing.steamAppid = found.steamAppid;
  if (Object.keys(missing).length > 0) setCustomArt(record, game, missing);
  art.ask.resolveSteamArt();
  if (settings.sgdbKey) art.ask.fetchSgdbArt();
  players.ask.ensureLiveTrailer(game);
}

/** For the games that were added while Steam could not be asked, until it fails to answer again. */
export async function findOwedArt() {
  for (const record of customGames.filter(({ steamAppid }) => steamAppid === 0)) {
    const game = GAMES.find(({ customId }) => customId === record.id);
    if (game) await findArt(record, game);
    if (record.steamAppid === 0) return;
  }
}
