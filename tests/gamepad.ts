// A scripted controller for a page: it stands in the browser's list of gamepads, and its buttons change between frames.
import type { KeyInput, Page } from 'puppeteer-core';
import { BUTTON } from '../dashboard/pad/devices.ts';

export type ButtonName = keyof typeof BUTTON;

export const isButtonName = (name: string): name is ButtonName => name in BUTTON;

/** What the page's script sees of the pads, and the pulses that they got. */
interface Rig {
  pads: ({ buttons: { pressed: boolean; value: number }[]; axes: number[] } | null)[];
  pulses: GamepadEffectParameters[];
  frames(count: number): Promise<void>;
}

declare const rig: Rig;
declare const __padDebug: () => { running: boolean; pos: { x: number; y: number } };

function plug(index: number) {
  const frames = async (count: number) => {
    for (let frame = 0; frame < count; frame++) await new Promise(requestAnimationFrame);
  };
  if (!('rig' in globalThis))
    Object.assign(globalThis, { rig: { pads: [null, null, null, null], pulses: [], frames } });
  const pad = {
    index,
    id: 'Xbox 360 Controller (XInput STANDARD GAMEPAD)',
    mapping: 'standard',
    connected: true,
    buttons: Array.from({ length: 17 }, () => ({ pressed: false, value: 0 })),
    // No stick rests exactly in its middle.
    axes: [0.06, -0.09, 0.02, 0.11],
    vibrationActuator: { playEffect: async (_: string, effect: GamepadEffectParameters) => rig.pulses.push(effect) },
  };
  rig.pads[index] = pad;
  navigator.getGamepads = () => rig.pads as never;
}

async function setButton(index: number, button: number, isDown: boolean, frames: number) {
  rig.pads[index]?.buttons.splice(button, 1, { pressed: isDown, value: Number(isDown) });
  await rig.frames(frames);
}

/** Down for exactly one reading, so that a slow machine does not make a press repeat. */
async function tap(index: number, button: number) {
  await rig.frames(1);
  for (const pressed of [true, false]) {
    rig.pads[index]?.buttons.splice(button, 1, { pressed, value: Number(pressed) });
    await rig.frames(1);
  }
}

/** Until the cursor, the page and the focus stand still. */
async function rest() {
  const focus = () => (globalThis as unknown as { __padTest: { focus(): Element | null } }).__padTest.focus();
  const where = () => {
    const { x = 0, y = 0 } = focus()?.getBoundingClientRect() ?? {};
    return [__padDebug().pos.x, __padDebug().pos.y, x, y].map(Math.round).join();
  };
  for (let before = ''; before !== where(); await rig.frames(2)) before = where();
}

/** Pushes the left stick toward a control until the cursor rests on it; the window's edge scrolls to one that is away. */
async function steer(index: number, selector: string) {
  const goal = [...document.querySelectorAll(selector)].find(element => element.checkVisibility());
  const push = (x: number, y: number) => rig.pads[index]?.axes.splice(0, 2, x, y);
  for (let frame = 0; goal && frame < 600; frame++) {
    const { left, top, width, height } = goal.getBoundingClientRect();
    const [dx, dy] = [left + width / 2 - __padDebug().pos.x, top + height / 2 - __padDebug().pos.y];
    const way = Math.hypot(dx, dy);
    if (way < Math.min(width, height) / 3) break;
    const tilt = Math.min(1, 0.3 + way / 400);
    push((tilt * dx) / way, (tilt * dy) / way);
    await rig.frames(1);
  }
  push(0, 0);
}

/** As Steam types them. Its arrows are left out: held until a slow machine has them, the D-pad would repeat. */
const KEYS: Partial<Record<ButtonName, KeyInput>> = { cross: 'Enter', circle: 'Escape' };

/**
 * Slot 0 stays empty unless it is asked for: real lists have holes. A controller that Steam maps types keys as well,
 * as it does while no game is in front.
 */
export async function plugGamepad(page: Page, index = 1, { isMappedBySteam = false } = {}) {
  await page.evaluate(plug, index);
  await page.waitForFunction(() => __padDebug().running);
  await page.evaluate(() => rig.frames(2));

  async function press(name: ButtonName) {
    const key = isMappedBySteam && KEYS[name];
    if (!key) return page.evaluate(tap, index, BUTTON[name]);
    await page.evaluate(setButton, index, BUTTON[name], true, 1);
    await page.keyboard.press(key);
    await page.evaluate(setButton, index, BUTTON[name], false, 1);
  }

  return {
    async press(...names: ButtonName[]) {
      for (const name of names) {
        await press(name);
        await page.evaluate(rest);
      }
    },
    /** A press that ends the hub: it waits for no frame, for none may come. */
    leaveBy: (name: ButtonName) => page.evaluate(setButton, index, BUTTON[name], true, 0),
    hold: (name: ButtonName) => page.evaluate(setButton, index, BUTTON[name], true, 2),
    release: (name: ButtonName) => page.evaluate(setButton, index, BUTTON[name], false, 2),
    /** Each from −1 to 1. */
    sticks: (leftX: number, leftY: number, rightY = 0) =>
      page.evaluate((at, axes) => void rig.pads[at]?.axes.splice(0, 4, ...axes), index, [leftX, leftY, 0, rightY]),
    async steerTo(selector: string) {
      await page.evaluate(steer, index, selector);
      await page.evaluate(rest);
    },
    unplug: () =>
      page.evaluate(at => {
        rig.pads[at] = null;
        dispatchEvent(new Event('gamepaddisconnected'));
      }, index),
    rest: () => page.evaluate(rest),
    pulses: () => page.evaluate(() => rig.pulses),
  };
}

export type ScriptedPad = Awaited<ReturnType<typeof plugGamepad>>;

const MOST_HOPS = 12;

/**
 * Finds a way to a control as a person would: the D-pad toward it, another direction where that leads nowhere new,
 * and the stick where it is far or in no row with anything. `check` looks at every stop on the way.
 */
export async function hopTo(page: Page, pad: ScriptedPad, selector: string, check?: () => Promise<void>) {
  await page.waitForSelector(selector, { visible: true });
  const tried = await page.evaluateHandle(() => new Map<Element | null, Map<string, number>>());
  for (let hops = 0; hops < 3 * MOST_HOPS; hops++) {
    if (hops > 0 && hops % MOST_HOPS === 0) await pad.steerTo(selector);
    const direction = await page.evaluate(nextDirection, selector, tried);
    if (!direction) return;
    await pad.press(direction);
    await check?.();
  }
  throw new Error(`The controller found no way to ${selector}.`);
}

function nextDirection(selector: string, tried: Map<Element | null, Map<string, number>>) {
  const focus = (globalThis as unknown as { __padTest: { focus(): Element | null } }).__padTest.focus();
  if (focus?.matches(selector)) return null;
  const goal = [...document.querySelectorAll(selector)].find(element => element.checkVisibility());
  const to = goal?.getBoundingClientRect() ?? new DOMRect();
  const from = focus?.getBoundingClientRect() ?? to;
  const way = {
    down: to.top - from.bottom,
    up: from.top - to.bottom,
    right: to.left - from.right,
    left: from.left - to.right,
  };
  const times = tried.get(focus) ?? new Map<string, number>();
  tried.set(focus, times);
  const [direction = 'down'] = (Object.keys(way) as (keyof typeof way)[]).sort(
    (a, b) => (times.get(a) ?? 0) - (times.get(b) ?? 0) || way[b] - way[a],
  );
  times.set(direction, (times.get(direction) ?? 0) + 1);
  return direction;
}
