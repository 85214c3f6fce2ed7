// Decides whether a search result is a game's trailer. Films, sequels and namesakes often rank first.
import type { FoundVideo } from '../../../bridge/host.ts';
import { normName, SEQUEL_TOKENS } from '../../../common/names.ts';
import type { LibraryGame } from '../../core/stores/model.ts';

const YT_GATE_DROP_WORDS = ['the', 'a', 'an', 'of', 'and'];
const YT_GATE_FILM_WORDS = ['movie', 'movies', 'film', 'films'];
const YT_GATE_FILM_CHANNELS = ['fandango', 'rotten tomatoes', 'movieclips'];
const YT_GATE_PLATFORMS = ['playstation', 'xbox', 'nintendo', 'steam'];

export const REJECTED = -1;

type Titled = Pick<LibraryGame, 'title'>;

const ytGateNorm = (text: string | undefined) => normName(text ?? '');
const ytGateWords = (text: string) => ytGateNorm(text).split(' ').filter(Boolean);
const ytGateNameTokens = (text: string) => ytGateWords(text).filter(word => !YT_GATE_DROP_WORDS.includes(word));

const hasWord = (text: string, words: string[]) => ytGateWords(text).some(word => words.includes(word));

const ytGateFilmChannel = (channel: string) =>
  hasWord(channel, YT_GATE_FILM_WORDS) || YT_GATE_FILM_CHANNELS.some(name => channel.includes(name));

/** The first place where the name stands decides: a sequel's number must not follow it. */
function ytGateTitleCarriesName(gameTitle: string, videoTitle: string): boolean {
  const name = ytGateNameTokens(gameTitle);
  const words = ytGateNameTokens(videoTitle);
  const start = words.findIndex((_, at) => name.every((token, offset) => words[at + offset] === token));
  if (name.length === 0 || start < 0) return false;
  const next = words[start + name.length] ?? '';
  return !SEQUEL_TOKENS.includes(next) || name.includes(next);
}

/** `REJECTED`, or a tier from 0 to 2 of which the higher is the better. */
export function ytGateJudge(game: Titled, candidate: Partial<FoundVideo> | undefined): number {
  if (!candidate?.id) return REJECTED;
  const title = ytGateNorm(candidate.title);
  const channel = ytGateNorm(candidate.channel);
  if (ytGateFilmChannel(channel) || !ytGateTitleCarriesName(game.title, title)) return REJECTED;
  if (hasWord(channel, YT_GATE_PLATFORMS)) return 2;
  const titleTellsOfGame = hasWord(title, ['game', 'gameplay', ...YT_GATE_PLATFORMS]) || title.includes('video game');
  if (titleTellsOfGame) return title.includes('official trailer') ? 1 : 0;
  return hasWord(channel, ['games', 'gaming']) ? 0 : REJECTED;
}

/** The earliest of the best tier. When none passes there is no second choice. */
export function ytGatePick(game: Titled, results: FoundVideo[]): FoundVideo | undefined {
  const tiers = results.map(candidate => ytGateJudge(game, candidate));
  return results[tiers.indexOf(Math.max(0, ...tiers))];
}
