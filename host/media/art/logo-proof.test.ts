/*
 * Feeds canned bodies to the proof without a decoder: HTML leaves the verdict open, while a GIF is
 * settled as no logo.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createLogoProof } from './logo-proof.ts';

test('a block page in place of a logo proves nothing, another kind of picture does', async () => {
  const classOf = (body: string) => createLogoProof(async () => new Response(body), null)('https://a.example/');
  assert.equal(await classOf('<!doctype html><h1>Blocked</h1>'), 'unknown');
  assert.equal(await classOf('GIF89a'), 'notlogo');
});
