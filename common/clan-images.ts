// Steam's announcements name their own pictures by a placeholder in place of the server's address.
import { SERVICES } from './services.ts';

/** The source of a pattern. The second spelling stands before pictures that exist in several languages. */
export const CLAN_PLACEHOLDER = String.raw`\{STEAM_CLAN_(?:LOC_)?IMAGE\}\/`;

const AT_START = new RegExp(`^${CLAN_PLACEHOLDER}+`, 'i');

/** Any other address stays as it is. */
export const clanUrl = (address: string) =>
  address.replace(AT_START, () => `${SERVICES.steamClassicImages}/steamcommunity/public/images/clans/`);
