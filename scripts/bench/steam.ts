// What a large Steam account costs the host. The pretend internet runs in this process, so its work counts too.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { parseGamesPage } from '../../host/steam/library/games-page.ts';
import { createSteamSession } from '../../host/steam/session/session.ts';
import { createFiles } from '../../platform/node/files.ts';
import { createSteamSignIn } from '../../platform/node/steam-sign-in.ts';
import { startInternet } from '../../platform/standin/internet/index.ts';
import { personNumber, pretendSteam } from '../../platform/standin/internet/services/steam-people/state.ts';
import { createSecrets } from '../../platform/standin/secrets.ts';
import { until } from '../../tests/until.ts';

/** As the real page has it: twice, once inside a JSON text, with many fields that we do not read. */
function gamesPage(count: number) {
  // Fifteen fields a game: text at every third position, so five texts and ten numbers.
  const unread = Object.fromEntries(Array.from({ length: 15 }, (_, at) => [`field_${at}`, at % 3 ? at : 'some text']));
  const games = Array.from({ length: count }, (_, at) => ({
    appid: at + 1,
    name: `Game ${at}`,
    playtime_forever: at,
    ...unread,
  }));
  // The inner list is already text when the whole is turned into JSON again, so its quotes arrive
  // escaped and a reader must parse twice.
  const payload = { loaderData: [JSON.stringify({ games })], queries: [{ game_count: count, games }] };
  return `<script id="valve-ssr-data">${JSON.stringify(payload)}</script>`;
}

/**
 * A wrong count throws, so a quick but incomplete answer never passes as a good time.
 */
async function timed(expected: number, count: () => Promise<number | undefined>) {
  const started = performance.now();
  const counted = await count();
  if (counted !== expected) throw new Error(`${counted} in place of ${expected}`);
  return `${(performance.now() - started).toFixed(0)} ms`;
}

export async function report(): Promise<[what: string, value: string][]> {
  const userDataDir = mkdtempSync(join(tmpdir(), 'steam-bench-'));
  const internet = await startInternet();
  try {
    // 7919 shares no factor with 1000, so each number from 0 to 999 appears once, but out of
    // order: 0, 919, 838. Every twentieth friend plays, and as 20 is a multiple of 4, those 50 all
    // have state 1.
    const friends = Array.from({ length: 1000 }, (_, at) => ({
      steamid: personNumber(at),
      name: `Friend ${(at * 7919) % 1000}`,
      state: at % 4,
      playing: at % 20 === 1 ? 'orrery-drift' : undefined,
    }));
    // Set before the login starts, so that the approval comes without a wait.
    Object.assign(internet.remembered(pretendSteam), { friends, phoneApprovesAfterMs: 0 });
    // Real files, secrets and sign-in code over the pretend internet. The clock's sleep returns at
    // once, so pauses the session takes through it do not count.
    const session = createSteamSession({
      userDataDir,
      platform: {
        files: createFiles(),
        web: internet,
        secrets: createSecrets(join(userDataDir, 'user.key')),
        steam: createSteamSignIn({ connect: internet.connect }),
        clock: { now: Date.now, sleep: async () => {} },
      },
    });
    await session.startQrLogin();
    // The login finishes in the background; the friends are timed only once it is through.
    await until(async () => (await session.getStatus()).cachedAvatarDataUrl);

    // Built outside the timing, which covers the parsing alone.
    const page = gamesPage(10_000);
    // A failed answer counts as 0, and friends without a name are left out, so timed throws in
    // both cases.
    const namedFriends = async () => {
      const answer = await session.getFriends('');
      return answer.ok ? answer.friends.filter(({ name }) => name).length : 0;
    };
    // The entries are awaited in order, so the two measurements never overlap.
    return [
      [
        'read a games page of 10,000 games (aim: under 200 ms)',
        await timed(10_000, async () => parseGamesPage(page)?.length),
      ],
      ['load and store 1,000 friends without a key (aim: under 500 ms)', await timed(1000, namedFriends)],
    ];
  } finally {
    internet.close();
    rmSync(userDataDir, { recursive: true, force: true });
  }
}
