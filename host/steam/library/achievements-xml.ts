// Reads the community site's statistics document. One that is not whole is a failure, never a shorter list.
import type { Achievement } from '../../../bridge/steam.ts';
import { isDigits } from '../../../common/records.ts';
import { xmlText } from '../../../common/xml.ts';

/**
 * Takes the first element of that name and matches only a tag without attributes. The name goes
 * into the pattern unescaped, so it must hold no special characters.
 */
const achXmlText = (body: string, name: string) =>
  xmlText(new RegExp(`<${name}>([\\s\\S]*?)</${name}>`).exec(body)?.[1] ?? '');

function achievementOf(attributes: string, body: string): Achievement | null {
  // Yields the text "0" or "1", or undefined for anything else. "0" is truthy as a text, so a
  // locked achievement passes the check below.
  const closed = /\bclosed\s*=\s*(["'])([01])\1/.exec(attributes)?.[2];
  const text = (name: string) => achXmlText(body, name);
  const [api, name, icon, time] = [text('apiname'), text('name'), text('iconClosed'), text('unlockTimestamp')];
  if (!closed || !api || !name) return null;
  const achieved = closed === '1';
  // A locked achievement gets 0 even if the document gives it a time.
  const unlocktime = achieved && isDigits(time) ? Number(time) : 0;
  return {
    api,
    name,
    desc: text('description'),
    icon,
    gray: text('iconOpen') || icon,
    hidden: false,
    achieved,
    unlocktime,
  };
}

/** "steam-error" when the document carries Steam's refusal; null when it cannot be read. */
export function parseAchievementsXml(xml: string): Achievement[] | 'steam-error' | null {
  // The root must be self-closed or have its end tag, so a document cut off midway gives null.
  const root = /<playerstats(?=[\s/>])(?:[^>]*\/>|[^>]*>([\s\S]*)<\/playerstats>)/.exec(xml);
  if (!root) return null;
  const content = root[1] ?? '';
  const start = content.indexOf('<achievements');
  // Searches only what precedes the list, so that text inside an achievement cannot pass for
  // Steam's refusal.
  if (/<error>[\s\S]*<\/error>/.test(start < 0 ? content : content.slice(0, start))) return 'steam-error';
  if (start < 0) return [];

  const container = /^<achievements(?:[^>]*\/>|[^>]*>([\s\S]*?)<\/achievements>)/.exec(content.slice(start));
  if (!container) return null;
  const list = container[1] ?? '';
  const achievements = [...list.matchAll(/<achievement\b([^>]*)>([\s\S]*?)<\/achievement>/g)].flatMap(
    ([, attributes = '', body = '']) => achievementOf(attributes, body) ?? [],
  );
  // Counts the opening tags against the entries read. With three openings and two readable entries
  // the result is null; with none of either it is an empty list.
  return achievements.length === (list.match(/<achievement\b/g)?.length ?? 0) ? achievements : null;
}
