// The slideshow of featured stories at the top of What's New.
import { art } from '../../art/api.ts';
import { reducedMotion } from '../../core/motion/motion.ts';
import { currentView } from '../../core/shell/views.ts';
import { byId } from '../../core/ui/dom.ts';
import { onActivate } from '../../core/ui/press.ts';
import { home } from '../../home/api.ts';
import { buildDots, type Layer, markDot, spareLayer, wrapIndex } from '../banner.ts';
import { openNewsDetail } from '../feed/article.ts';
import { newsHeroCandidates, wnCacheArt } from '../feed/candidates.ts';
import { wnDateStr } from '../feed/dates.ts';
import { hasWideAfter, isPortraitNewsImage, isWorthless } from '../feed/judge.ts';
import { PICTURE_PATIENCE_MS, watchPicture } from '../feed/loading.ts';
import { type Story, wnState } from './feed.ts';

const WN_SLIDE_COUNT = 8;
const WN_SLIDE_MS = 7000;
/**
 * After a portrait has loaded, the banner looks for wide art every 2.5 seconds, at most
 * `MOST_WAITS` times per showing: 4 × 2500 ms gives up to 10 seconds, cut short when another slide
 * is shown.
 */
const WIDE_WAIT_MS = 2500;
const MOST_WAITS = 4;

interface WnHeroSlide extends Story {
  cands: string[];
}

/**
 * Can be shorter than the list that `slideSig` describes, because `wnDropSlide` takes slides out
 * without touching the signature.
 */
let slides: WnHeroSlide[] = [];
/** Which stories the slides were built from; a dropped slide stays out until that changes. */
let slideSig = '';
let hasDropped = false;
let slideIdx = 0;
let timer: ReturnType<typeof setInterval> | undefined;
let wnHeroWaitTimer: ReturnType<typeof setTimeout> | undefined;
let wnHeroWaitTries = 0;

/**
 * Compares objects, not stories: a rebuild in `wnRefreshSlides` makes new slides, so a callback
 * that still holds an old one finds itself out of date and stops.
 */
const isCurrent = (slide: WnHeroSlide) => slides[slideIdx] === slide;

// ---- the list of slides

function wnBuildDots() {
  const labels = slides.map(({ g, it }, index) => `Featured story ${index + 1}: ${it.t || g.title}`);
  buildDots(byId('wn-dots'), labels, index => {
    wnShowSlide(index);
    wnRestartTimer();
  });
  markDot(byId('wn-dots'), slideIdx);
}

function setSlides(list: WnHeroSlide[]) {
  slides = list;
  if (slideIdx >= slides.length) slideIdx = 0;
  byId('wn-hero').classList.toggle('hidden', slides.length === 0);
  wnBuildDots();
}

/** When the shown slide's game has got wide art of Steam's, the banner moves to it without waiting for the next turn. */
function refreshCandidates() {
  const current = slides[slideIdx];
  // Must be read before the loop replaces the lists, or a newly found picture would look as if it
  // had been there already.
  const before = current?.cands ?? [];
  for (const slide of slides) slide.cands = newsHeroCandidates(slide.g, slide.it);
  const wide = current && art.ask.steamFallbackArt(current.g);
  if (wide && !before.includes(wide)) wnShowSlide(slideIdx);
}

/**
 * Stories without a candidate are left out before the cut to eight, so a later story can fill the
 * place. The signature covers only the stories: new art for the same stories goes through
 * `refreshCandidates`, which keeps the slide objects and the dropped slides out. Other stories
 * replace the whole list.
 */
export function wnRefreshSlides() {
  const fresh = wnState.items
    .map(({ g, it }) => ({ g, it, cands: newsHeroCandidates(g, it) }))
    .filter(({ cands }) => cands.length > 0)
    .slice(0, WN_SLIDE_COUNT);
  const signature = fresh.map(({ it }) => `${it.u || it.t}\n`).join('');
  if (signature === slideSig) return refreshCandidates();
  slideSig = signature;
  hasDropped = false;
  const wasEmpty = slides.length === 0;
  setSlides(fresh);
  if (timer || reducedMotion()) wnShowSlide(slideIdx);
  // Late art can bring the first slide long after the sweep has ended.
  else if (wasEmpty) wnStartSlideshow();
}

/**
 * Keeps the same story on screen where it can: with slide 3 shown, dropping slide 1 moves the
 * index to 2, which is the same slide. If the shown slide itself goes, its index now belongs to
 * the next one, or to the first if it was the last. A late report about a slide that has already
 * left the list changes nothing.
 */
function wnDropSlide(slide: WnHeroSlide) {
  const shown = slides[slideIdx];
  if (!shown || !slides.includes(slide)) return;
  hasDropped = true;
  if (slides.indexOf(slide) < slideIdx) slideIdx -= 1;
  setSlides(slides.filter(other => other !== slide));
  if (shown === slide) wnShowSlide(slideIdx);
}

/** They come back with the next refresh. */
export function forgetDroppedSlides() {
  if (hasDropped) slideSig = '';
}

// ---- showing one

function wnWaitForWide(slide: WnHeroSlide) {
  // One timer serves all slides, and it doubles as the sign that a wait is running. `wnShowSlide`
  // sets the tries back to zero, so the limit counts for one showing.
  if (!isCurrent(slide) || !art.ask.steamArtPending(slide.g) || wnHeroWaitTimer || wnHeroWaitTries >= MOST_WAITS)
    return;
  wnHeroWaitTries += 1;
  art.ask.resolveSteamArt();
  wnHeroWaitTimer = setTimeout(() => {
    wnHeroWaitTimer = undefined;
    if (!isCurrent(slide)) return;
    // The refresh picks up art that has come meanwhile and may show the slide again with it. If it
    // has rebuilt the list instead, the next call stops at `isCurrent`.
    wnRefreshSlides();
    wnWaitForWide(slide);
  }, WIDE_WAIT_MS);
}

/** A portrait may stand in only while the game's wide art is still being looked for. */
function walkPictures(slide: WnHeroSlide, layer: Layer, cands = slide.cands, index = 0) {
  // The walk carries its own `cands` and index, so a refresh that replaces `slide.cands` halfway
  // cannot shift its place. Past the last candidate, the slide has no usable picture and leaves
  // the show.
  const url = cands[index];
  if (!url) return wnDropSlide(slide);
  const tryNext = () => walkPictures(slide, layer, cands, index + 1);
  layer.setPicture(url);
  watchPicture(layer.image, PICTURE_PATIENCE_MS, outcome => {
    if (outcome !== 'loaded' || isWorthless(layer.image)) tryNext();
    else if (!isPortraitNewsImage(layer.image)) wnCacheArt(slide.g, slide.it, url);
    else if (hasWideAfter(cands, index, slide.g) || !art.ask.steamArtPending(slide.g)) tryNext();
    else wnWaitForWide(slide);
  });
}

function tintPage({ g }: WnHeroSlide) {
  const accent = home.ask.accentFor(g) ?? '';
  home.ask.showAccent(accent);
  byId('wn-shade').style.setProperty('--bg-accent', accent);
  home.ask.sampleHeroAccent(g, art.ask.steamHeroUrl(g) ?? '');
}

function wnShowSlide(index: number) {
  wnHeroWaitTries = 0;
  // A sweep also runs behind other views, whose colour is not the slide's to change.
  if (slides.length === 0 || currentView !== 'whatsnew') return;
  slideIdx = wrapIndex(index, slides.length);
  const slide = slides[slideIdx] as WnHeroSlide;
  const layer = spareLayer('wn-hero');
  walkPictures(slide, layer);
  // With no candidates left, `walkPictures` drops the slide at once, and that has already shown
  // the next one from inside this call. Going on would write the dropped story's texts over it.
  if (!isCurrent(slide)) return;

  const { g, it } = slide;
  layer.turnOn();
  byId('wn-hero-kicker').textContent = `Latest from ${g.title}`;
  byId('wn-hero-title').textContent = it.t;
  byId('wn-hero-game').textContent = `${g.title} · ${wnDateStr(it.d)}`;
  markDot(byId('wn-dots'), slideIdx);
  tintPage(slide);
}

// ---- the rotation

export function wnStopSlideshow() {
  clearInterval(timer);
  timer = undefined;
}

function wnRestartTimer() {
  wnStopSlideshow();
  // Counting starts anew, so a slide chosen by its dot stays for the full 7 seconds. With reduced
  // motion no timer is set, and slides change only by dot, drop or refresh.
  if (!reducedMotion()) timer = setInterval(() => wnShowSlide(slideIdx + 1), WN_SLIDE_MS);
}

export function wnStartSlideshow() {
  // Every paint of the feed calls this, so a running timer must end it here, or each batch of news
  // would start the slide over.
  if (slides.length === 0 || timer || currentView !== 'whatsnew') return;
  wnShowSlide(slideIdx);
  wnRestartTimer();
}

function wnOpenCurrentSlide() {
  const slide = slides[slideIdx];
  if (slide) openNewsDetail(slide.g, slide.it);
}

export const startWnHero = () => onActivate(byId('wn-hero'), wnOpenCurrentSlide);
