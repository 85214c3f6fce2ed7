// Reads the body of an announcement, a mix of bracket tags and HTML, into pictures and plain text.
// Anybody can post one, so no pattern searches past the next opening bracket: that keeps the work linear.
import { CLAN_PLACEHOLDER, clanUrl } from '../../../common/steam-news.ts';
import { isWebAddress } from '../../../common/urls.ts';

const everywhere = (...sources: string[]) => new RegExp(sources.join('|'), 'gi');

const VALUE = String.raw`\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s[\]]+))(?:\s[^[\]]*)?\]`;
const PAIRED = String.raw`\[img\]([^[]*)\[\/img\]`;
const HTML_IMAGE = String.raw`<img\b[^<>]*?\ssrc\s*=\s*"([^"<>]*)"`;
const BARE_PATH = String.raw`(${CLAN_PLACEHOLDER}[^\s[{]*?\.(?:jpe?g|png))`;
const IMG_EQUALS = String.raw`\[img${VALUE}`;
const IMG_SRC = String.raw`\[img\s+src${VALUE}`;

/** The bracket tags of Steam's editor. Any other word in brackets, such as a heading "[MAPS]", is the author's own. */
const TAGS = [
  ...['b', 'i', 'u', 's', 'strike', 'sub', 'sup', 'small', 'color', 'size', 'font', 'spoiler', 'noparse', 'code', 'c'],
  ...['p', 'br', 'hr', String.raw`h\d`, 'quote', 'center', 'left', 'right', 'section', 'expand', 'carousel'],
  ...['o?list', 'ul', 'ol', 'li', String.raw`\*`, 'table', 'tr', 'th', 'td'],
  ...['url', 'dynamiclink', 'img', 'video', 'source', 'media', 'previewyoutube', 'emoticon', 'sticker'],
];
/** Such as [b], [/b], [p align="start"] and [color=#fff]. */
const tagOf = (names: string[]) => String.raw`\[\/?(?:${names.join('|')})(?:(?:\s+[\w-]+)*\s*=[^[\]]*)?\s*\]`;
const TAG = tagOf(TAGS);
const LINE_TAG = tagOf(['p', String.raw`h\d`, 'o?list', String.raw`\*`, 'br', 'hr', 'tr', 'quote']);
/** A "<" before a blank or a figure compares two things. */
const HTML_TAG = '<[a-z/!][^<>]*>';

const PICTURE_FORMS = [PAIRED, HTML_IMAGE, BARE_PATH, IMG_EQUALS, IMG_SRC].map(form => everywhere(form));
const MARKERS = [PAIRED, IMG_EQUALS, IMG_SRC, BARE_PATH];

/** Stands for an escaped bracket while the tags are read. */
const LITERAL_BRACKET = '\uE000';

const maskBrackets = (body: string) => body.replaceAll('\\[', LITERAL_BRACKET);

/** What the one group that matched holds; undefined when the match has none. */
function addressIn([, ...groups]: RegExpMatchArray) {
  const address = groups.find(group => group !== undefined);
  return address === undefined ? undefined : clanUrl(address.trim());
}

/** Each picture once, grouped by the form it is written in. */
export function newsImages(body: string): string[] {
  const text = maskBrackets(body);
  const found = PICTURE_FORMS.flatMap(form => [...text.matchAll(form)].map(match => addressIn(match) ?? ''));
  return [...new Set(found.filter(isWebAddress))];
}

const TO_TEXT: [RegExp, string][] = [
  [everywhere(IMG_EQUALS, IMG_SRC, PAIRED), ' '],
  [/\[previewyoutube=(?:(?!\[previewyoutube).)*?\[\/previewyoutube\]/gis, ' '],
  [/\[url=[^[\]]*\]|\[\/url\]/gi, ''],
  [everywhere(LINE_TAG, String.raw`<\/?(?:p|br|li|h\d|div)\b[^<>]*>`), '\n'],
  // A blank in place of these would part a word from its comma.
  [/(?:\[\/[a-z]+\]|<\/[a-z]+>)(?=[.,;:!?)])/gi, ''],
  [everywhere(TAG, HTML_TAG), ' '],
  [everywhere(BARE_PATH, String.raw`${CLAN_PLACEHOLDER}[^\s[{]*`), ' '],
  // A stored body may end in the middle of a tag.
  [/\[(?:img|url|video|source|previewyoutube)[^[\]]*$/i, ' '],
  [/&nbsp;/g, ' '],
  [/&amp;/g, '&'],
  [/&quot;/g, '"'],
  [/&#39;/g, "'"],
  [/\\\]/g, ']'],
  [everywhere(LITERAL_BRACKET), '['],
];

/** The words, with one blank between them, or one line break where the author ended a line. */
const linesOf = (body: string) =>
  TO_TEXT.reduce((text, [pattern, replacement]) => text.replace(pattern, replacement), maskBrackets(body))
    .replace(/\s+/g, gap => (gap.includes('\n') ? '\n' : ' '))
    .trim();

export const newsPlainText = (body: string) => linesOf(body).replaceAll('\n', ' ');

/** Ends between two words. */
export const excerptOf = (text: string, length = 200) =>
  text.length > length ? `${text.slice(0, length).replace(/\s+\S*$/, '')}…` : text;

// ---- the article

/** As many whole sentences as fit; a longer stretch without a full stop, such as a list of changes, stays whole. */
const PARAGRAPH = /.{1,700}$|.{0,700}\.\s|.+?(?:\.\s|$)/gs;
/** Small decorations are mostly of this type: from the third picture on they are left out. */
const PNG = /\.png(?:\?.*)?$/i;

export type ArticlePart = { text: string } | { picture: string };

const paragraphsOf = (markup: string): ArticlePart[] =>
  (linesOf(markup).match(PARAGRAPH) ?? []).map(text => ({ text: text.trim() }));

/** Paragraphs and pictures in the post's order. The picture that the header shows does not come again. */
export function articleParts({ c, imgs }: { c: string; imgs?: string[] }, headerPicture = ''): ArticlePart[] {
  const body = maskBrackets(c);
  const parts: ArticlePart[] = [];
  let textStart = 0;
  let placed = 0;
  // Other tags are matched too, so that a picture's path inside one of them does not cut it in two.
  for (const match of body.matchAll(everywhere(...MARKERS, TAG, HTML_TAG))) {
    const picture = addressIn(match);
    if (picture === undefined) continue;
    parts.push(...paragraphsOf(body.slice(textStart, match.index)));
    textStart = match.index + match[0].length;
    const isWanted =
      picture !== headerPicture && (imgs?.includes(picture) ?? true) && !(placed >= 2 && PNG.test(picture));
    if (!isWanted || !isWebAddress(picture)) continue;
    parts.push({ picture });
    placed += 1;
  }
  return [...parts, ...paragraphsOf(body.slice(textStart))];
}
