// Events that run inside a game right now, with the time they have left.
// Only games whose maker publishes them in a readable form have any.
import { fieldsOf, parsedJson, recordsIn, textOf } from '../../../common/records.ts';
import { SERVICES } from '../../../common/services.ts';
import { isRecent } from '../../../common/units.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { byId, el } from '../../core/ui/dom.ts';
import { fetchTextSmart } from './outside-text.ts';

interface GameEvent {
  name: string;
  /** "" or "Community goal". */
  kind: string;
  /** When it ends, in ms. */
  expiry: number;
}

// ---- the feeds

const endOf = (entry: Record<string, unknown>) => {
  const date = fieldsOf(fieldsOf(entry.Expiry).$date);
  return Number(date.$numberLong) || 0;
};

function englishMessageOf(entry: Record<string, unknown>) {
  const messages = recordsIn(entry.Messages);
  return textOf((messages.find(message => message.LanguageCode === 'en') ?? messages[0])?.Message);
}

/** The maker's own feed; null when the text is none. */
export function parseWarframeWorldState(text: string | null): GameEvent[] | null {
  const state = parsedJson(text);
  if (state === undefined || state === null) return null;
  const { Events, Goals } = fieldsOf(state);
  const events = recordsIn(Events).map(entry => ({ name: englishMessageOf(entry), kind: '', expiry: endOf(entry) }));
  const goals = recordsIn(Goals).map(entry => ({
    name: textOf(entry.Description) || englishMessageOf(entry),
    kind: 'Community goal',
    expiry: endOf(entry),
  }));
  return [...events, ...goals].filter(event => event.expiry && event.name);
}

function parseMirror(text: string | null): GameEvent[] {
  return recordsIn(parsedJson(text))
    .map(entry => ({
      name: textOf(entry.description) || textOf(entry.tooltip) || 'Event',
      kind: '',
      expiry: Date.parse(textOf(entry.expiry)) || 0,
    }))
    .filter(event => event.expiry > 0);
}

/** The maker's feed may name its events by internal keys only; the mirror has them in words. Rejects when neither could be read. */
export async function fetchWarframeEvents(): Promise<GameEvent[]> {
  const feed = await fetchTextSmart(`${SERVICES.liveEvents}/cdn/worldState.php`);
  const events = parseWarframeWorldState(feed.text);
  if (events?.length) return events;
  const { text } = await fetchTextSmart(`${SERVICES.liveEventsMirror}/pc/events/`);
  if (!events && text === null) throw new Error('Nobody told of live events.');
  return parseMirror(text);
}

/** By Steam app id. */
const EVENT_PROVIDERS: Record<string, () => Promise<GameEvent[]>> = { 230410: fetchWarframeEvents };

// ---- the block

const FRESH_MS = 10 * 60_000;
const REPAINT_MS = 60_000;
const MOST_ROWS = 6;

/** By game key. */
const eventsCache = new Map<string, { at: number; events: GameEvent[] }>();

let eventsShownGame: LibraryGame | null = null;
let eventsShownList: GameEvent[] = [];

export function fmtTimeLeft(ms: number): string {
  if (ms <= 0) return 'Ending now';
  const minutes = Math.floor(ms / 60_000);
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  if (days > 0) return `${days}d ${hours % 24}h left`;
  if (hours > 0) return `${hours}h ${minutes % 60}m left`;
  return minutes > 0 ? `${minutes}m left` : 'Under a minute left';
}

const eventRow = ({ name, kind, expiry }: GameEvent) =>
  el(
    'li',
    {},
    el('b', {}, name),
    kind && el('span', { className: 'kind' }, kind),
    el('span', { className: 'left' }, fmtTimeLeft(expiry - Date.now())),
  );

function paintEvents(events: GameEvent[]) {
  eventsShownList = events
    .filter(event => event.expiry > Date.now())
    .sort((one, other) => one.expiry - other.expiry)
    .slice(0, MOST_ROWS);
  byId('hub-events').classList.toggle('hidden', eventsShownList.length === 0);
  byId('hub-events-list').replaceChildren(...eventsShownList.map(eventRow));
  byId('hub-events-count').textContent = `${eventsShownList.length} live`;
}

export async function renderGameEvents(game: LibraryGame) {
  eventsShownGame = game;
  paintEvents([]);
  const provider = EVENT_PROVIDERS[String(game.appid ?? '')];
  if (!provider) return;
  const known = eventsCache.get(game.key);
  if (known && isRecent(known.at, FRESH_MS)) return paintEvents(known.events);

  const events = await provider().catch(() => null);
  if (events) eventsCache.set(game.key, { at: Date.now(), events });
  if (eventsShownGame === game) paintEvents(events ?? []);
}

/** Counts the time down; an event that has ended drops out. */
export const startEventTicker = () =>
  setInterval(() => {
    if (eventsShownList.length) paintEvents(eventsShownList);
  }, REPAINT_MS);
