// Finds a game's wiki: its own one on a community network, else its Wikipedia article.
import { isRecord } from '../../../common/records.ts';
import { SERVICES } from '../../../common/services.ts';
import { isText } from '../../core/stores/shapes.ts';
import { fetchTextSmart } from './outside-text.ts';

/** The page's text; null when there is none. */
type Read = (url: string) => Promise<string | null>;

const wikiNorm = (text: string) =>
  text
    .toLowerCase()
    .replace(/[™®©]/g, '')
    .replace(/[^a-z0-9 ]/g, ' ')
    .replace(/ +/g, ' ')
    .trim();

/** Whether a page speaks of the game: its title holds the game's, or at least the game's first long word. */
export function wikiTitleMatches(pageText: string | null, gameTitle: string): boolean {
  const pageTitle = wikiNorm(pageText?.match(/<title\b[^>]*>([^<]*)/i)?.[1] ?? '');
  const wanted = wikiNorm(gameTitle);
  if (!wanted) return false;
  const longWord = wanted.split(' ').find(word => word.length >= 4);
  return pageTitle.includes(wanted) || Boolean(longWord && pageTitle.includes(longWord));
}

async function gameWiki(title: string, read: Read): Promise<string> {
  const slug = title.toLowerCase().replace(/[^a-z0-9]/g, '');
  if (!slug) return '';
  for (const network of SERVICES.wikiNetworks) {
    const url = `https://${slug}.${network}`;
    if (wikiTitleMatches(await read(url), title)) return url;
  }
  return '';
}

/** The first article that exists and is no list of meanings. */
function articleIn(answer: string | null): string {
  try {
    const pages: unknown[] = Object.values(JSON.parse(answer ?? '').query.pages);
    const isArticle = (page: unknown): page is { fullurl: string } =>
      isRecord(page) &&
      page.missing === undefined &&
      isText(page.fullurl) &&
      !(isRecord(page.pageprops) && page.pageprops.disambiguation !== undefined);
    return pages.find(isArticle)?.fullurl ?? '';
  } catch {
    return '';
  }
}

async function wikipediaWiki(title: string, read: Read): Promise<string> {
  const query = 'action=query&format=json&prop=info|pageprops&inprop=url&redirects=1&titles=';
  async function ask(article: string) {
    const answer = await read(`${SERVICES.wikipedia}/w/api.php?${query}${encodeURIComponent(article)}`);
    // A filter or a hotel's network answers every address with its own page, the wikis' too.
    if (answer && !answer.trimStart().startsWith('{')) throw new Error('Somebody else answered for Wikipedia.');
    return articleIn(answer);
  }
  return title && ((await ask(title)) || ask(`${title} (video game)`));
}

/** "" for a game that has none. Rejects when nothing was found and somebody could not be reached. */
export async function discoverWiki(title: string): Promise<string> {
  let isSure = true;
  const read: Read = async url => {
    const { text, answered } = await fetchTextSmart(url);
    isSure &&= answered;
    return text;
  };
  const url = (await gameWiki(title, read)) || (await wikipediaWiki(title.trim(), read));
  if (!url && !isSure) throw new Error('No answer from the wikis.');
  return url;
}
