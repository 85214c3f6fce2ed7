// Looks after the pages and hubs that tests open: closes them whatever happens, and fails a test
// during which the page logged a fault. Outside the test runner nothing closes by itself.
import assert from 'node:assert/strict';
import { after, afterEach, beforeEach } from 'node:test';
import type { Page } from 'puppeteer-core';

/** A start step, a listener, a call through a door or a promise failed, and only the log knows. */
const FAULT = /^\[app\] (.* could not start|\w+ listener failed|\w+\.\w+ failed|a promise was rejected.*): /;

/** The faults that the page logs from now on. A test that provokes one takes it out of the list. */
export function collectFaults(page: Page) {
  const faults: string[] = [];
  const listen = (message: { text(): string }) => FAULT.test(message.text()) && faults.push(message.text());
  page.on('console', listen);
  return faults;
}

interface Watched {
  faults: string[];
  close(): Promise<void>;
}

/** What the file opened for all its tests, then what each running test opened. */
const scopes: Watched[][] = [[]];
const lastSteps: (() => Promise<void>)[] = [];

export const watch = (opened: Watched) => scopes.at(-1)?.push(opened);

export const afterLastTest = (step: () => Promise<void>) => lastSteps.push(step);

async function leaveScope() {
  const faults = scopes.flat().flatMap(opened => opened.faults.splice(0));
  for (const opened of scopes.pop() ?? []) await opened.close();
  return faults;
}

if (process.env.NODE_TEST_CONTEXT) {
  beforeEach(() => void scopes.push([]));
  afterEach(async () => assert.deepEqual(await leaveScope(), []));
  after(async () => {
    await leaveScope();
    for (const step of lastSteps) await step();
  });
}
