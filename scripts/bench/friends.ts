// How the Friends window behaves with a thousand friends, in processor time of the page's main thread.
import { costOf, measuredPage } from './library-view.ts';

/** Runs in the page. Each answer turns the list by one, as when a friend goes offline. */
function hostWithFriends() {
  const friends = Array.from({ length: 1000 }, (_, at) => ({
    steamid: String(at),
    name: `Friend ${(at * 7919) % 1000}`,
    avatar: `/app/brand.svg?${at}`,
    online: at < 400,
    personastate: at < 400 ? 1 : 0,
    game: at < 100 ? 'Orbit' : '',
    gameid: '',
    friendSince: 1.4e9 + at * 1e5,
    lastLogoff: Date.now() - at * 1e7,
    steamFavorite: at % 50 === 0,
  }));
  return {
    steamLoginStatus: async () => ({ ok: true, status: { state: 'logged-in', loggedIn: true } }),
    async fetchFriends() {
      friends.push(...friends.splice(1, 1));
      return structuredClone({ ok: true, source: 'web-session', friends });
    },
  };
}

const click = (selector: string) => `document.querySelector('${selector}').click()`;
const type = (text: string) =>
  `Object.assign(document.getElementById('friends-search'), { value: '${text}' }).dispatchEvent(new Event('input'))`;

const STEPS = {
  'for comparison, open Settings': [
    click('#btn-settings'),
    `document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }))`,
  ],
  'open 1,000 friends': [click('#btn-friends')],
  'change their filter': ['ingame', 'online', 'all'].map(filter => click(`#friends-filter [value=${filter}]`)),
  'type a letter into their search': ['f', 'friend 1', 'friend 12', 'friend 1', ''].map(type),
  'take in a refreshed list': [click('#friends-refresh')],
  'begin a game night and tick a friend': [click('#gn-toggle'), click('.friend-row')],
};

/** More than the slices of a whole list need. */
const FRAMES_AFTER = 70;

export async function report() {
  const { page, close, session } = await measuredPage({ desktop: hostWithFriends });
  // The page's own start belongs to no step.
  await new Promise(rested => setTimeout(rested, 3000));
  const rows: [string, string][] = [];
  for (const [what, acts] of Object.entries(STEPS)) {
    const costs: number[] = [];
    for (const act of acts) {
      costs.push(await costOf(page, session, act));
      for (let frame = 0; frame < FRAMES_AFTER; frame++) costs.push(await costOf(page, session, ''));
    }
    rows.push([`${what}: the dearest frame`, `${Math.max(...costs).toFixed(0)} ms`]);
  }
  const drawn = await page.$$eval('.friend-row', all => all.length);
  await close();
  if (drawn !== 1000) throw new Error(`${drawn} of 1,000 friends were drawn.`);
  return rows;
}
