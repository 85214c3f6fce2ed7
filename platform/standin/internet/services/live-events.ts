// The one game whose maker tells what goes on in it right now, and a mirror of that feed.
import { json, type Service } from '../answers.ts';

const HOUR = 3_600_000;

const EVENTS = [
  { en: 'Double resources in every mission', hours: 26 },
  { en: 'The travelling trader is here', hours: 3.5 },
];
const GOALS = [{ en: 'Repair the orbital relay together', hours: 75 }];

const messages = (text: string) => [
  { LanguageCode: 'de', Message: `(de) ${text}` },
  { LanguageCode: 'en', Message: text },
];
const until = (hours: number) => Date.now() + hours * HOUR;

const entry = ({ en, hours }: { en: string; hours: number }) => ({
  Messages: messages(en),
  Expiry: { $date: { $numberLong: String(until(hours)) } },
});

export const liveEvents: Service = {
  hosts: ['content.warframe.com', 'api.warframestat.us'],
  answer({ url }) {
    if (url.pathname === '/dynamic/worldState.php') {
      return json({ WorldSeed: 'x', Events: EVENTS.map(entry), Goals: GOALS.map(entry) });
    }
    if (url.pathname !== '/pc/events/') return null;
    return json(EVENTS.map(({ en, hours }) => ({ description: en, expiry: new Date(until(hours)).toISOString() })));
  },
};
