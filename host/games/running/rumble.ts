// Rumble for Xbox controllers that the page sees but cannot shake.

import type { RumbleOutcome, RumblePulse } from '../../../bridge/games.ts';
import { clamp } from '../../../common/clamp.ts';
import type { WriteDiag } from '../../../common/diag.ts';
import { messageOf } from '../../../common/words.ts';
import type { Platform } from '../../../platform/platform.ts';
import { createHelper, SAY_READY } from './helper.ts';
import { nativeType, QUIET, STRICT } from './native.ts';
import type { StageLog } from './stage-log.ts';

/** How long a pulse waits for a helper that is just starting. */
const READY_WAIT_MS = 350;
const FULL_SPEED = 65_535;

// Each line read is one pulse: left motor, right motor, milliseconds. It is held, then zeroed, before
// the next line is read, so pulses never overlap. The end of the input ends the process.
const RUMBLE_SCRIPT = `${STRICT}try {
${nativeType(
  'XInRumble',
  `
  public struct Vibration { public ushort Left, Right; }
  [DllImport("xinput1_4.dll")] static extern uint XInputSetState(uint slot, ref Vibration vibration);
  public static int Set(int left, int right) {
    Vibration vibration = new Vibration { Left = (ushort)left, Right = (ushort)right };
    int reached = 0;
    for (uint slot = 0; slot < 4; slot++) if (XInputSetState(slot, ref vibration) == 0) reached++;
    return reached;
  }
`,
)}} catch {
  [Console]::Out.WriteLine('FAIL addtype ' + $_.Exception.Message)
  [Console]::Out.Flush()
  exit 1
}
${SAY_READY}${QUIET}while ($null -ne ($line = [Console]::In.ReadLine())) {
  $left, $right, $milliseconds = $line.Split(' ')
  if ($null -eq $milliseconds) { continue }
  if ([XInRumble]::Set($left, $right) -eq 0) {
    [Console]::Out.WriteLine('MISS')
    [Console]::Out.Flush()
  }
  Start-Sleep -Milliseconds $milliseconds
  [void][XInRumble]::Set(0, 0)
}`;

/** One pulse as the helper reads it. */
export function pulseLine({ strong, weak, duration }: Partial<RumblePulse>): string {
  const motor = (strength: unknown) => Math.round(clamp(Number(strength) || 0, 0, 1) * FULL_SPEED);
  return `${motor(strong)} ${motor(weak)} ${clamp(Math.round(Number(duration) || 70), 10, 500)}`;
}

export function createRumble(
  platform: Pick<Platform, 'os' | 'clock' | 'commands'>,
  diagLog: StageLog,
  mainDiag: WriteDiag,
) {
  const { os, clock } = platform;
  const helper = createHelper(platform, diagLog, mainDiag, {
    name: 'rumble',
    script: RUMBLE_SCRIPT,
    onLine(line) {
      if (line === 'READY') diagLog('rumble helper ready');
      if (line === 'MISS') diagLog('rumble pulse reached no XInput device on any slot');
      if (line.startsWith('FAIL')) diagLog('rumble helper failed:', line);
    },
  });

  return {
    async rumble(pulse: Partial<RumblePulse>): Promise<RumbleOutcome> {
      if (os !== 'windows') return { ok: false, reason: 'unsupported' };
      const process = helper.ensure();
      if (!process?.isOpen()) {
        diagLog('rumble: helper unavailable');
        return { ok: false, reason: 'helper-down' };
      }
      if (!helper.isReady()) await clock.sleep(READY_WAIT_MS);
      if (!helper.isReady()) {
        diagLog('rumble: helper not ready yet');
        return { ok: false, reason: 'helper-not-ready' };
      }
      try {
        process.writeLine(pulseLine(pulse));
        return { ok: true };
      } catch (error) {
        diagLog('rumble: write failed:', messageOf(error));
        return { ok: false, reason: 'write-failed' };
      }
    },
    stopRumbleHelper: helper.stop,
  };
}
