// Tries the candidates for a picture one after another on one image element, until one is good.
import { attempt } from '../../../common/attempt.ts';
import { diagUrlHost, playbackDiag } from '../../core/diag.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { isWorthless, newsImgRejected } from './judge.ts';
import { PICTURE_PATIENCE_MS, stopWatching, watchPicture } from './loading.ts';

interface WalkOptions {
  /** A portrait is never shown, not even as the last resort. */
  wideOnly?: boolean;
  /** The walk ended without a picture. */
  onFail?(): void;
  candidateTimeoutMs?: number;
  /** For the whole walk. */
  budgetMs?: number;
  onCandidateFail?(url: string, reason: string): void;
}

const budgets = new WeakMap<HTMLImageElement, ReturnType<typeof setTimeout>>();

/** Silently: the walk neither changes its element nor calls back afterwards. */
export function endWalk(image: HTMLImageElement) {
  clearTimeout(budgets.get(image));
  stopWatching(image);
}

/** The element already has the first of `urls` as its source. It is hidden when none of them is good. */
export function wireNewsImg(
  image: HTMLImageElement,
  urls: string[],
  onResolve: ((url: string) => void) | null,
  game: LibraryGame | null,
  { wideOnly = false, onFail, candidateTimeoutMs = PICTURE_PATIENCE_MS, budgetMs, onCandidateFail }: WalkOptions = {},
) {
  const forGame = game ? ` for ${game.title || game.key}` : '';
  const exhausted = `image walk exhausted (${urls.length} candidates)${forGame}${urls[0] ? `; first: ${urls[0]}` : ''}`;
  let index = 0;
  /** The first candidate that was passed over for its shape alone. */
  let portrait = '';

  function win(url: string) {
    endWalk(image);
    onResolve?.(url);
  }

  function giveUp(line: string) {
    endWalk(image);
    image.classList.add('hidden');
    playbackDiag('news', line);
    onFail?.();
  }

  function settleForPortraitOr(line: string) {
    if (!portrait) return giveUp(line);
    endWalk(image);
    image.src = portrait;
    watchPicture(image, candidateTimeoutMs, outcome =>
      outcome === 'loaded' && !isWorthless(image) ? win(portrait) : giveUp(exhausted),
    );
  }

  function passOver(url: string, reason: string) {
    playbackDiag('news', `image candidate failed${forGame}: ${diagUrlHost(url) || 'local image'} (${reason})`);
    attempt(() => onCandidateFail?.(url, reason));
    index += 1;
    const next = urls[index];
    if (!next) return settleForPortraitOr(exhausted);
    image.src = next;
    judge(next);
  }

  function judge(url: string) {
    watchPicture(image, candidateTimeoutMs, outcome => {
      if (outcome === 'timeout') return passOver(url, `timeout after ${candidateTimeoutMs / 1000}s`);
      if (outcome === 'error') return passOver(url, 'load error');
      if (!newsImgRejected(image, urls, index, game, wideOnly)) return win(url);
      if (!wideOnly && !isWorthless(image)) portrait ||= url;
      passOver(url, 'rejected after load (tiny, placeholder or wrong shape)');
    });
  }

  const outOfTime = () =>
    settleForPortraitOr(`image walk budget reached${forGame} at candidate ${index + 1} of ${urls.length}`);

  endWalk(image);
  if (budgetMs) budgets.set(image, setTimeout(outOfTime, budgetMs));
  judge(urls[0] ?? '');
}
