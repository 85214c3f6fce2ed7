// The one game whose maker tells what goes on in it right now, and a mirror of that feed.
import { json, type Service } from '../answers.ts';

const HOUR = 3_600_000;

const EVENTS = [
  { en: 'Double resources in every mission', hours: 26 },
  { en: 'The travelling trader is here', hours: 3.5 },
  { en: 'Repair the orbital relay together', hours: 75 },
];

const until = (hours: number) => Date.now() + hours * HOUR;
const dateIn = (hours: number) => ({ $date: { $numberLong: String(until(hours)) } });

/** Its "events" are announcements, and what goes on in the game has keys in place of names. */
const worldState = () => ({
  Version: 10,
  Events: [{ Messages: [{ LanguageCode: 'en', Message: 'Watch the studio stream' }], EventEndDate: dateIn(48) }],
  Goals: EVENTS.map(({ hours }, index) => ({ Desc: `/Language/Events/Event${index}Name`, Expiry: dateIn(hours) })),
});

export const liveEvents: Service = {
  hosts: ['api.warframe.com', 'api.warframestat.us'],
  answer({ url }) {
    if (url.pathname === '/cdn/worldState.php') return json(worldState());
    if (url.pathname !== '/pc/events/') return null;
    return json(EVENTS.map(({ en, hours }) => ({ description: en, expiry: new Date(until(hours)).toISOString() })));
  },
};
