import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openShell } from '../../shell/testing.ts';
import { videoTroubles } from './videos.ts';

const HTML = `<div id="song"></div><script>
  window.news = [];
  const note = name => ({ data }) => news.push(data === undefined ? name : name + ' ' + data);
  function onYouTubeIframeAPIReady() {
    const events = { onReady: note('ready'), onStateChange: note('state'), onError: note('error') };
    window.player = new YT.Player('song', { videoId: 'v9100050-02', playerVars: { autoplay: 1 }, events });
  }
</script><script src="https://www.youtube.com/iframe_api"></script>`;

test('the video player plays for real web sites only, and can be told to stay cued', async t => {
  const shell = await openShell({ html: HTML });
  t.after(() => shell.close());
  const { page, platform, internet } = shell;
  const heard = (what: string) =>
    page.waitForFunction(expected => (window as unknown as { news: string[] }).news.includes(expected), {}, what);

  await heard('error 153');
  await platform.web.rewriteHeaders(['*://www.youtube.com/embed/*'], headers => ({
    ...headers,
    Referer: 'https://site.example/',
  }));
  await page.evaluate('player.loadVideoById("v9100050-04", 127)');
  await heard('state 1');
  await heard('state 0');
  assert.equal(await page.evaluate('player.getDuration()'), 128);
  await page.evaluate('player.loadVideoById("nobody")');
  await heard('error 100');
  internet.remembered(videoTroubles).set('v9100050-01', 'stays cued');
  await page.evaluate('player.loadVideoById("v9100050-01")');
  await heard('state 5');
  assert.equal(await page.evaluate('player.playVideo(), player.getPlayerState()'), 5);
});
