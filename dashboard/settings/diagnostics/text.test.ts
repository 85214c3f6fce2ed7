/*
 * Checks the text writers and the secret filter as plain functions, with made-up facts and no page
 * or host. Most expectations spell out the exact output, so a change of wording, order or
 * separator in the writers or the health summary shows up here. A bare set of facts serves as the
 * base, and a helper lays a test's own facts over it, writes the text and cuts it into its
 * sections.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { DiagFacts } from './facts.ts';
import { withoutSecrets } from './secrets.ts';
import { diagnosticsText, exportFileName } from './text.ts';

/**
 * Months count from 0 in this constructor, so 2 is March. It is local time, as is the stamp in the
 * file name expected below.
 */
const now = new Date(2026, 2, 3, 9, 5);
/**
 * The least that the type demands: no reports, no log lines, one system, and a frame time of 0,
 * which means not yet measured.
 */
const BARE: DiagFacts = {
  version: '',
  sessionStart: now,
  now,
  systems: ['app'],
  pageLines: [],
  pageStats: {},
  frameMs: 0,
};

/**
 * Sections are separated by one blank line, so splitting there gives the header first and then one
 * block for each section. The loose parameter type lets malformed reports through the type check.
 */
const blocksOf = (facts: object) => diagnosticsText({ ...BARE, ...facts }).split('\n\n');

test('without a host, or with reports that make no sense, every section keeps its placeholder', () => {
  // The first round has no reports at all. In the second they are empty objects, whose missing
  // fields make some writers throw; the outcome must be the same.
  for (const reports of [{}, { art: {}, trailers: {}, pinStore: {}, main: {}, cpu: {} }]) {
    const [header, ...rest] = blocksOf(reports);
    assert.match(header ?? '', /^Zolvarin diagnostics\nApp version: web preview\nSession started: .+\nCopied: .+$/);
    assert.deepEqual(rest, [
      '[health]\n[app] ok',
      '(the log is empty)',
      '[art]\n(no art diagnostics)',
      '[trailers]\n(no trailer diagnostics)',
      '[main]\n(no main-process diagnostics)',
      '[pinstore]\n(no pin store diagnostics)',
      '[install]\n(no install outcomes recorded)',
    ]);
  }
});

test('the text tells what page and host know', () => {
  // Lines and failures differ on purpose, so that a mix-up of the two would change the expected
  // counts.
  const failures = (count: number) => ({ lines: 9, failures: count });
  // Several values here sit on an edge: "stray" is not a listed system and must not appear, 0
  // cores must become "?", the 70 letters must be cut to 60, and the older of two queue summaries
  // must be passed over. The sizes come out as 1572864 / 1048576 = 1.5 MiB and 2^31 / 1048576 =
  // 2048 MiB.
  const [, ...blocks] = blocksOf({
    systems: ['app', 'art', 'trailers', 'friends', 'settings'],
    pageLines: ['[app] one', '[app] two'],
    pageStats: { settings: failures(1), friends: failures(1), stray: failures(4) },
    frameMs: 16.67,
    friendsLoadError: 'private',
    tier: { tier: 'weak', cores: 0, deviceMemory: 4, renderer: 'x'.repeat(70) },
    cpu: {
      metrics: [
        ['Zygote', 0],
        ['Tab', 1.2],
        ['Browser', 3],
        ['Tab', 2],
      ].map(([type, cpu]) => ({ type, cpu })),
      sampler: { intervalMs: 2000, samples: 7 },
    },
    main: {
      lines: ['[app] host'],
      stats: { settings: failures(2) },
      installOutcomes: {
        history: [
          { at: 'then', version: '1', causeCode: 'EBUSY' },
          { at: 'now', ok: true, appVersion: '2', flow: 'update' },
        ],
      },
    },
    art: {
      log: ['[art] queue: old', '[art] queue: 3 games'],
      resting: [{ key: 'k', appid: 7, nonSteam: ['grid', 'logo'], pending: [] }],
    },
    trailers: {
      log: [],
      counts: { present: 1 },
      entries: [
        { appid: 7, status: 'present', route: 'items', movie: { name: '' }, reads: ['a:b', 'c:d'], reason: 'slow' },
        { appid: 8, status: 'unknown', reads: [] },
      ],
    },
    pinStore: {
      log: [],
      totalBytes: 1572864,
      capBytes: 2 ** 31,
      games: [{ key: 'k', title: 'Kite', state: 'whole', bytes: 2097152 }],
    },
  });
  // Comparing lists of lines instead of one long string makes a mismatch point at its section and
  // line.
  assert.deepEqual(
    blocks.map(block => block.split('\n')),
    [
      [
        '[health]',
        `[app] ok - cpu (of one core): browser 3.0%, renderer 3.2%, zygote 0.0% (persistent sampler, 2s cadence, 7 samples); frame 16.7ms avg (60 fps); perf tier weak (? threads, 4GB, ${'x'.repeat(60)})`,
        '[art] ok - queue: 3 games; resting on non-Steam art or still pending despite a Steam appid: 1',
        '[trailers] ok - settled present: 1, proven none: 0, pending: 0',
        '[friends] 1 failure this session - friends list could not load: private',
        '[settings] 3 failures this session',
      ],
      ['[app] one', '[app] two'],
      [
        '[art]',
        '[art] queue: old',
        '[art] queue: 3 games',
        'Resting on non-Steam art, or still pending, despite a Steam appid: ',
        'k (7) non-Steam: [grid, logo] pending: []',
      ],
      [
        '[trailers]',
        'settled present: 1, proven none: 0, pending: 0',
        '7: present via items "" reads [a:b, c:d] last failure: slow',
        '8: unknown',
        '(no trailer resolutions logged yet)',
      ],
      ['[main]', '[app] host'],
      ['[pinstore]', 'store: 1.5 MiB of 2048 MiB cap, 1 pinned game(s) held', 'k (Kite): whole — 2 MiB'],
      ['[install]', 'then v1 ?: FAILED at ?', '  cause: EBUSY', 'now v2 update: installed (stage Complete)'],
    ],
  );
  assert.equal(exportFileName('1.2.3', now), 'zolvarin-diagnostics-1.2.3-2026-03-03-0905.txt');
});

// Each entry maps a text to what must be left of it. The cookie case shows that hiding stops at
// the end of the line, and the last case holds harmless lookalikes: "key=70" follows no ? or &,
// and the address has a port but no user name.
test('keys, tokens and cookies are taken out, and nothing else', () => {
  const cases: Record<string, string> = {
    'rejected 0123456789ABCDEF twice': 'rejected (hidden) twice',
    'https://a.example/v1?key=abc&steamid=7&access_token=d.e failed':
      'https://a.example/v1?key=(hidden)&steamid=7&access_token=(hidden) failed',
    'Cookie: a=1; b=2\nnext': 'Cookie: (hidden)\nnext',
    'sent steamLoginSecure=7%7C%7Cabc; sessionid=12': 'sent steamLoginSecure=(hidden); sessionid=(hidden)',
    '{"refreshToken":"abc"} Bearer abcdefgh12': '{"refreshToken":"(hidden)"} Bearer (hidden)',
    [`ey${'A'.repeat(12)}.${'b'.repeat(12)}.c ghp_${'x'.repeat(36)}`]: '(hidden) (hidden)',
    'https://me:pw@a.example/': 'https://(hidden)@a.example/',
    'no token saved; game key=70 at http://127.0.0.1:80/': 'no token saved; game key=70 at http://127.0.0.1:80/',
  };
  // The empty and the one-letter key must be ignored for being too short. Otherwise replaceAll
  // would put the mark between all characters, or in place of every "a".
  for (const [text, safe] of Object.entries(cases))
    assert.equal(withoutSecrets(text, ['0123456789ABCDEF', '', 'a']), safe);
});
