// How long Play takes to lead back into a game that runs, on an old PC, where each start of PowerShell takes two seconds.
import { setTimeout as sleep } from 'node:timers/promises';
import { installStandaloneGame } from '../../platform/standin/pc/install/games.ts';
import { type OpenedHub, openHub } from '../../tests/hub.ts';
import { until } from '../../tests/until.ts';

export const name = 'back into a game that runs, on an old PC';

const POWERSHELL_MS = 2000;
/** Until the hub asks at its leisure. */
const START_MS = 15_000;

let hub: Promise<OpenedHub> | undefined;

async function open() {
  const opened = await openHub({
    storage: {
      'zolvarin-custom-games-v1': [{ id: 'orbit', name: 'Orbit', exe: 'C:\\Games\\Orbit\\Orbit.exe' }],
      'zolvarin-pins-v1': ['custom-orbit'],
    },
    prepare({ pc, commands }) {
      installStandaloneGame(pc, { name: 'Orbit' });
      const { run } = commands;
      commands.run = async (program, ...rest) => {
        if (program === 'powershell') await sleep(POWERSHELL_MS);
        return run(program, ...rest);
      };
    },
  });
  await opened.page.click('#play-btn');
  await sleep(START_MS);
  return opened;
}

/** One way, in ms. */
export async function measure(): Promise<number> {
  hub ??= open();
  const { page, platform } = await hub;
  const { desktop } = platform.pc;
  desktop.toFront(desktop.list().find(({ title }) => title === 'Zolvarin')?.handle ?? 0);
  await until(() => page.evaluate('!document.getElementById("launch-overlay").checkVisibility()'));
  const started = performance.now();
  await page.click('#play-btn');
  while (desktop.front()?.title !== 'Orbit') await sleep(5);
  return performance.now() - started;
}
