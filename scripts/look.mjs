// Takes pictures of the running hub: `npm run look -- home library`.
// Each look has a hub, a PC and a library of its own, so several may run side by side.
import { mkdir } from 'node:fs/promises';
import { join, relative } from 'node:path';
import { root, setUpPretendPc } from './setup.mjs';

const HELP = `npm run look -- [options] steps …

A step is the name of a view, which is opened and photographed, or one of:
  click=<selector>   hover=<selector>   key=<key>, such as Escape or ArrowDown   type=<text>
  wait=<milliseconds or selector>   eval=<script in the page>   shot=<name of a picture>
  pad=<buttons of a controller, such as r1,down,cross>: up down left right cross circle l1 r1 guide
A last picture is taken when steps follow the last one.

  --size=1280x720    the size of the screen; 1920x1080 unless told
  --theme=white      the page's theme
  --games=3000       a large plain library in place of the made-up one; 0 for a first start
  --setup=install    a Setup window in place of the hub: install, update, uninstall or uninstalled
  --out=<folder>     where the pictures go; .cache/look unless told

  npm run look -- home library
  npm run look -- library click=.lib-tile wait=500 shot=detail --theme=white`;

/** What opens each view. */
const VIEWS = {
  home: '#tab-home',
  whatsnew: '#tab-whatsnew',
  collections: '#tab-collections',
  library: '#tab-library',
  apps: '#tab-apps',
  dailies: '#tab-dailies',
  shop: '.shop-item[data-shop]',
  deals: '#shop-deals-btn',
  friends: '#btn-friends',
};
const ACTIONS = ['click', 'hover', 'key', 'pad', 'type', 'wait', 'eval', 'shot'];

/**
 * The defaults double as the list of known options: `--name` counts only when `name` is a key of
 * them. The name of a view is looked up before the actions, and steps keep the order in which they
 * were typed. The first word that fits nothing ends the program with the help text.
 */
function readArguments(words) {
  const options = { size: '1920x1080', theme: '', games: '', setup: '', out: join(root, '.cache/look') };
  const steps = [];
  for (const word of words) {
    // Only the first `=` splits, since a name cannot hold one: `click=[id=x]` gives `click` and
    // `[id=x]`. Without `=` the value is empty; when nothing matches, `name` stays undefined.
    const [, name, value = ''] = /^([\w-]+)(?:=(.*))?$/s.exec(word) ?? [];
    if (name?.startsWith('--') && name.slice(2) in options) options[name.slice(2)] = value;
    else if (word in VIEWS) steps.push(['view', word]);
    else if (ACTIONS.includes(name)) steps.push([name, value]);
    else stop(`"${word}" is no view and no step.\n\n${HELP}`);
  }
  // `1280x720` gives 1280 and 720. A missing or unreadable part becomes NaN, which is refused just
  // as 0 is.
  const [width, height] = options.size.split('x').map(Number);
  if (!width || !height) stop(`"${options.size}" is no size such as 1280x720.`);
  return { ...options, steps, screen: { width, height } };
}

function stop(reason) {
  console.error(reason);
  process.exit(1);
}

const { steps, screen, theme, games, setup, out } = readArguments(process.argv.slice(2));
// `--setup=install` alone thus makes one picture, `install.png`. From here on `steps` is never
// empty, which the look at its last entry further down relies on.
if (setup && !steps.length) steps.push(['shot', setup]);
if (!steps.length) stop(HELP);

// Must run before the imports below: `load.mjs` imports esbuild, which a fresh clone gets only
// here. A static import would be resolved before any line of this script ran.
setUpPretendPc();
const { build, testedApplication } = await import('./build.mjs');
const { load } = await import('./load.mjs');
/**
 * The build and the new folder fill the last two places and their results are dropped, but both
 * must be done before the hub opens.
 */
const [{ openHub }, { FACES, openSetup }, { libraryOf }, { madeUpLibrary }, { furnish }] = await Promise.all([
  load('tests/hub.ts'),
  load('tests/setup.ts'),
  load('tests/library.ts'),
  load('platform/standin/library.ts'),
  load('platform/standin/pc/furnished.ts'),
  build(testedApplication),
  mkdir(out, { recursive: true }),
]);

// Checked this late because the list of faces comes from a module that has to be bundled first.
if (setup && !(setup in FACES)) stop(`"${setup}" is no Setup window.\n\n${HELP}`);

// The host's log would bury what matters here.
const print = console.log;
// From here on only `print` and `console.error` reach the terminal.
console.log = console.info = console.warn = () => {};

const settings = theme ? { 'zolvarin-settings-v1': { auroraTheme: theme, cardTheme: 'same' } } : {};
/**
 * No `--games` gives the made-up library, `3000` a plain one of that size, and `0` an empty one;
 * `0` also makes it a first run below.
 */
const library = games === '' ? madeUpLibrary() : Number(games) ? libraryOf(Number(games)) : {};
const hub = setup
  ? await openSetup({ face: setup })
  : await openHub({
      storage: { ...library, ...settings },
      firstRun: games === '0',
      screen,
      prepare: ({ pc }) => furnish(pc),
    });
const { page } = hub;
page.on('pageerror', error => print(`The page failed: ${error.message}`));

/** Until nothing was built or moved for a moment, at most two seconds; what still loads may take ten. */
async function settle() {
  // This function runs inside the page, so it can use nothing from this script's scope.
  await page.evaluate(async () => {
    let lastChange = performance.now();
    const watcher = new MutationObserver(() => {
      lastChange = performance.now();
    });
    watcher.observe(document.body, { childList: true, subtree: true });
    // An animation that repeats, such as an endless spinner, does not count as movement; it would
    // hold up every picture until the limit.
    const isMoving = ({ playState, effect }) => playState === 'running' && effect?.getTiming().iterations === 1;
    const isLoading = () =>
      [...document.images].some(image => !image.complete && image.checkVisibility()) ||
      [...document.querySelectorAll('webview')].some(view => !(/** @type {any} */ (view).getURL()));
    for (const start = lastChange; performance.now() < start + 10_000; ) {
      await new Promise(resolve => setTimeout(resolve, 30));
      const loads = isLoading();
      if (loads || document.getAnimations().some(isMoving)) lastChange = performance.now();
      // Last change at 500 ms: done soon after 700. Changes without end: done after 2000. An image
      // that loads until 3000: done on the next round, as the two seconds are over by then.
      if (!loads && performance.now() > Math.min(lastChange + 200, start + 2000)) break;
    }
    watcher.disconnect();
  });
  // The first frame is the page itself, so only embedded ones are awaited, side by side. One that
  // times out does not spoil the picture.
  const isComplete = frame => frame.waitForFunction("document.readyState === 'complete'", { timeout: 5000 });
  await Promise.allSettled(page.frames().slice(1).map(isComplete));
}

async function shoot(name) {
  await settle();
  // `my shot` becomes `my-shot.png`; a name used twice overwrites the earlier picture.
  const file = join(out, `${name.replace(/[^\w-]/g, '-')}.png`);
  await page.screenshot({ path: file });
  print(relative(process.cwd(), file));
}

let gamepad;

/**
 * Keyed by the step names that `readArguments` lets through, so a new action needs an entry here
 * and in `ACTIONS`.
 */
const doing = {
  async view(name) {
    // Clicks through the DOM, which works even where something covers the button; the `click` step
    // uses the mouse.
    await page.$eval(VIEWS[name], button => button.click());
    await shoot(name);
  },
  click: selector => page.click(selector),
  hover: selector => page.hover(selector),
  key: key => page.keyboard.press(key),
  async pad(buttons) {
    const { isButtonName, plugGamepad } = await load('tests/gamepad.ts');
    const names = buttons.split(',');
    if (!names.every(isButtonName)) throw new Error('The controller has no such button.');
    gamepad ??= await plugGamepad(page);
    await gamepad.press(...names);
  },
  type: text => page.keyboard.type(text),
  wait: what =>
    Number(what)
      ? new Promise(resolve => setTimeout(resolve, Number(what)))
      : page.waitForSelector(what, { visible: true, timeout: 5000 }),
  async eval(script) {
    const answer = await page.evaluate(script);
    if (answer !== undefined) print(answer);
  },
  shot: shoot,
};

if (!['view', 'shot'].includes(steps.at(-1)[0])) steps.push(['shot', 'last']);
for (const [action, value] of steps) {
  try {
    await doing[action](value);
  } catch (error) {
    // Later steps build on earlier ones, so the first failure ends the run; the hub is still
    // closed and the exit code is 1.
    print(`${action}=${value}: ${error.message}`);
    process.exitCode = 1;
    break;
  }
}
await hub.close();
process.exit();
