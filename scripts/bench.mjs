// Measures how quick and how light the hub is: `npm run bench`, or `npm run bench -- start` for one subject.
// A subject is a file in `bench/`: its `measure` gives one figure in ms and runs several times,
// or its `report` gives rows of its own.
import { readdir } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { root, setUpPretendPc } from './setup.mjs';

const ROUNDS = 5;

setUpPretendPc();
const { build, testedApplication } = await import('./build.mjs');
const { load } = await import('./load.mjs');

const words = process.argv.slice(2);
const files = (await readdir(join(root, 'scripts/bench'))).filter(file => file.endsWith('.ts')).sort();
const chosen = files.filter(file => !words.length || words.some(word => file.includes(word)));
if (!chosen.length) {
  console.error(`There is no such subject. These are: ${files.map(file => basename(file, '.ts')).join(', ')}.`);
  process.exit(1);
}
await build(testedApplication);

const print = console.log;
const show = (what, value) => print(`${what.padEnd(64)} ${value.padStart(14)}`);

async function median(measure) {
  const figures = [];
  for (let round = 0; round < ROUNDS; round++) figures.push(await measure());
  return figures.sort((a, b) => a - b)[Math.floor(ROUNDS / 2)];
}

for (const file of chosen) {
  const subject = await load(`scripts/bench/${file}`);
  // The host's log would bury the figures.
  console.log = console.info = console.warn = () => {};
  try {
    if (subject.report) for (const [what, value] of await subject.report()) show(what, value);
    else show(subject.name, `${(await median(subject.measure)).toFixed(1)} ms`);
  } catch (error) {
    print(`${basename(file, '.ts')}: ${error.message}`);
    process.exitCode = 1;
  }
}
process.exit();
