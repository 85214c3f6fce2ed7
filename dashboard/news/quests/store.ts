// The user's quest lists and their ticks. Every change is saved at once.
import { recordsIn, textOf, valueAt } from '../../../common/records.ts';
import { diagErrText, playbackDiag } from '../../core/diag.ts';
import { announce } from '../../core/events.ts';
import { saveOrTell } from '../../core/stores/kept.ts';
import { moveWithin } from '../../core/stores/move-within.ts';
import { takeMap } from '../../core/stores/shapes.ts';
import { putAside, readJson, readText, writeJson } from '../../core/stores/storage.ts';
import { dailiesCycleKeys } from './cycle.ts';

export const DAILIES_KEY = 'zolvarin-dailies-custom-v1';
const DAILIES_DONE_KEY = 'zolvarin-dailies-done-v1';

export interface DailyQuest {
  /** Title, note, and whether it is weekly. */
  t: string;
  n: string;
  w: boolean;
}

export interface DailyGame {
  /** The name as the user typed it. */
  game: string;
  quests: DailyQuest[];
  /** The user's own words on when it resets. */
  reset?: string;
}

type Marks = Record<string, 1>;

/** Lists that could ship with the page; none in this build. */
const DAILIES_BUILTIN: DailyGame[] = [];

export const DAILIES: DailyGame[] = [];

/** The quests done, by key, with the day and the week that these marks belong to. */
const dailiesDone = { daily: {} as Marks, weekly: {} as Marks, dailyDay: '', weeklyWeek: '' };

// ---- storage

/** Nobody can tell or tick a quest without a title: its details take that place. */
export const titled = ({ t, n, w }: DailyQuest): DailyQuest => (t ? { t, n, w } : { t: n, n: '', w });

/** A damaged field is mended; no game and no quest that says anything is dropped for it. */
const gameFrom = (stored: Record<string, unknown>): DailyGame => ({
  ...stored,
  game: textOf(stored.game),
  reset: textOf(stored.reset) || undefined,
  quests: recordsIn(stored.quests)
    .map(quest => ({ ...quest, ...titled({ t: textOf(quest.t), n: textOf(quest.n), w: Boolean(quest.w) }) }))
    .filter(quest => quest.t),
});

function loadDailies(): DailyGame[] {
  try {
    const stored: unknown = JSON.parse(readText(DAILIES_KEY) || 'null');
    if (Array.isArray(stored)) return recordsIn(stored).map(gameFrom);
  } catch (error) {
    playbackDiag('quests', `saved dailies could not be read (${diagErrText(error)}); the built-in list is in use`);
  }
  putAside(DAILIES_KEY);
  return structuredClone(DAILIES_BUILTIN);
}

export function restoreQuests() {
  DAILIES.splice(0, DAILIES.length, ...loadDailies());
  const stored = readJson(DAILIES_DONE_KEY);
  const marksOf = (kind: string) => takeMap(valueAt(stored, kind), (mark): mark is 1 => Boolean(mark));
  dailiesDone.daily = marksOf('daily');
  dailiesDone.weekly = marksOf('weekly');
  dailiesDone.dailyDay = textOf(valueAt(stored, 'dailyDay'));
  dailiesDone.weeklyWeek = textOf(valueAt(stored, 'weeklyWeek'));
}

/** When it fails the list stays as edited, and the next change tries again. */
export const saveDailies = () =>
  writeJson(DAILIES_KEY, DAILIES, error => {
    playbackDiag('quests', `dailies save failed (${diagErrText(error)})`);
    announce('saveFailed');
  });

const saveDailiesDone = () => saveOrTell(DAILIES_DONE_KEY, dailiesDone);

// ---- ticks

export const dailiesKey = ({ game }: DailyGame, { t }: DailyQuest) => `${game}||${t}`;

const marksFor = (quest: DailyQuest) => (quest.w ? dailiesDone.weekly : dailiesDone.daily);

export const isDailyDone = (list: DailyGame, quest: DailyQuest) => dailiesKey(list, quest) in marksFor(quest);

export function pruneDailiesDone() {
  const { day, week } = dailiesCycleKeys();
  if (dailiesDone.dailyDay !== day) Object.assign(dailiesDone, { dailyDay: day, daily: {} });
  if (dailiesDone.weeklyWeek !== week) Object.assign(dailiesDone, { weeklyWeek: week, weekly: {} });
}

export function setDone(list: DailyGame, quest: DailyQuest, isDone: boolean) {
  // The view may have stood open over the reset: the tick belongs to the new cycle.
  pruneDailiesDone();
  if (isDone) marksFor(quest)[dailiesKey(list, quest)] = 1;
  else delete marksFor(quest)[dailiesKey(list, quest)];
  saveDailiesDone();
}

function forgetMark(key: string) {
  delete dailiesDone.daily[key];
  delete dailiesDone.weekly[key];
}

export function clearAllMarks() {
  Object.assign(dailiesDone, { daily: {}, weekly: {} });
  saveDailiesDone();
}

// ---- editing

export function addQuest(list: DailyGame, quest: DailyQuest) {
  list.quests.push(quest);
  saveDailies();
}

/** Null when a list of that name exists. */
export function addGame(name: string): DailyGame | null {
  if (DAILIES.some(({ game }) => game.toLowerCase() === name.toLowerCase())) return null;
  const list = { game: name, quests: [] };
  DAILIES.push(list);
  saveDailies();
  return list;
}

export function removeGame(list: DailyGame) {
  DAILIES.splice(DAILIES.indexOf(list), 1);
  saveDailies();
}

/** A quest that is done stays done under its new title. */
export function changeQuest(list: DailyGame, quest: DailyQuest, changes: DailyQuest) {
  const oldKey = dailiesKey(list, quest);
  const carriesMark = changes.t !== quest.t && isDailyDone(list, quest);
  Object.assign(quest, changes);
  if (carriesMark) {
    forgetMark(oldKey);
    marksFor(quest)[dailiesKey(list, quest)] = 1;
    saveDailiesDone();
  }
  saveDailies();
}

export function deleteQuest(list: DailyGame, quest: DailyQuest) {
  list.quests = list.quests.filter(other => other !== quest);
  forgetMark(dailiesKey(list, quest));
  saveDailiesDone();
  saveDailies();
}

export function setResetText(list: DailyGame, text: string) {
  list.reset = text.trim() || undefined;
  saveDailies();
}

export function moveGame(from: number, to: number) {
  moveWithin(DAILIES, from, to);
  saveDailies();
}

/** Puts a quest just before another one, which may be another game's. */
export function moveQuest(quest: DailyQuest, before: DailyQuest) {
  if (quest === before) return;
  for (const list of DAILIES) {
    list.quests = list.quests.flatMap(other => (other === quest ? [] : other === before ? [quest, before] : [other]));
  }
  saveDailies();
}
