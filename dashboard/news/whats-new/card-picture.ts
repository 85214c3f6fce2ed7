// Keeps the picture of a What's New card steady. Once an announcement has shown one, every later card of it starts
// from that picture, and changes only to a better one that has proved itself off screen.
import { isWideNewsUrl, wnCacheArt } from '../feed/candidates.ts';
import { newsImgRejected } from '../feed/judge.ts';
import { PICTURE_PATIENCE_MS, watchPicture } from '../feed/loading.ts';
import { wireNewsImg } from '../feed/walk.ts';
import type { FailureMemory } from './failures.ts';
import { keyOfStory, type Story, wnCardPainted } from './feed.ts';

const WN_WALK_BUDGET_MS = 8000;
const WN_LEAD_BUDGET_MS = 6000;
const WN_FLOOR_TIMEOUT_MS = 6000;
const RETRY_PATIENCE_MS = 10_000;

/** Answers false, and asks for nothing, when the announcement has no picture left to try. */
export function wireNewsCardImg(image: HTMLImageElement, cands: string[], story: Story, failures: FailureMemory) {
  const { g: game, it: item } = story;
  const key = keyOfStory(story);
  const onCandidateFail = (url: string, reason: string) => failures.wnMarkFailed(key, url, reason);

  function record(url: string) {
    wnCardPainted.set(key, url);
    wnCacheArt(game, item, url);
  }

  function walk(urls: string[], options?: Parameters<typeof wireNewsImg>[4]) {
    if (!urls[0]) return image.classList.add('hidden');
    image.src = urls[0];
    wireNewsImg(image, urls, record, game, options);
  }

  const walkInTime = (urls: string[]) => walk(urls, { budgetMs: WN_WALK_BUDGET_MS, onCandidateFail });

  /** Tries the addresses before `end` off screen; the first good one takes the card's place. */
  function upgrade(urls: string[], end: number, deadline = Number.POSITIVE_INFINITY, index = 0) {
    const url = urls[index];
    if (!url || index >= end || Date.now() > deadline) return;
    const probe = new Image();
    probe.src = url;
    watchPicture(probe, PICTURE_PATIENCE_MS, outcome => {
      if (outcome !== 'loaded' || newsImgRejected(probe, urls, index, game))
        return upgrade(urls, end, deadline, index + 1);
      // A cached probe answers before the render has placed its card.
      queueMicrotask(() => {
        if (!image.isConnected) return;
        image.src = url;
        record(url);
      });
    });
  }

  function startFromFloor(floor: string) {
    image.src = floor;
    watchPicture(image, WN_FLOOR_TIMEOUT_MS, outcome => {
      if (outcome !== 'loaded' || image.naturalWidth <= 2) walk(cands);
      else upgrade(cands, cands.includes(floor) ? cands.indexOf(floor) : cands.length);
    });
  }

  /** The game's wide art shows first: the post's own pictures before it can be a long row of dead addresses. */
  function wireNewsHeroLead(urls: string[], wide: string) {
    const deadline = Date.now() + WN_LEAD_BUDGET_MS;
    const heroIdx = urls.indexOf(wide);
    image.src = wide;
    watchPicture(image, PICTURE_PATIENCE_MS, outcome => {
      if (outcome !== 'loaded' || newsImgRejected(image, urls, heroIdx, game)) return walkInTime(urls);
      record(wide);
      upgrade(urls, heroIdx, deadline);
    });
  }

  const floor = wnCardPainted.get(key);
  const untried = failures.untried(key, cands);
  const wide = untried.find(url => isWideNewsUrl(url, game));
  if (floor) startFromFloor(floor);
  else if (wide && wide !== untried[0]) wireNewsHeroLead(untried, wide);
  else if (untried.length > 0) walkInTime(untried);
  else {
    const timedOut = failures.takeRetry(key, cands);
    if (timedOut.length === 0) return false;
    walk(timedOut, { candidateTimeoutMs: RETRY_PATIENCE_MS, onCandidateFail });
  }
  return true;
}
