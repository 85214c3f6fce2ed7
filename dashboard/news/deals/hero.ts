// The banner at the top of Deals, which turns through the featured ones.
import { distinct } from '../../../common/lists.ts';
import { currentView } from '../../core/shell/views.ts';
import { ensureAudio } from '../../core/sound/sounds.ts';
import { byId } from '../../core/ui/dom.ts';
import { onActivate } from '../../core/ui/press.ts';
import { shop } from '../../shop/api.ts';
import { buildDots, markDot, spareLayer, wrapIndex } from '../banner.ts';
import { isPortraitNewsImage } from '../feed/judge.ts';
import { type DealsHeroSlide, featuredSlides } from './slides.ts';

const DEALS_HERO_MS = 7000;

let dealsHeroSlides: DealsHeroSlide[] = [];
/**
 * Outlives a rebuild, so a refresh of the deals does not throw the banner back to its first slide.
 */
let dealsHeroIdx = 0;
let dealsHeroTimer: ReturnType<typeof setInterval> | undefined;

function dealsShowSlide(index: number) {
  // The timer keeps running when a rebuild leaves no slides, and wrapping among 0 would give NaN.
  if (dealsHeroSlides.length === 0) return;
  dealsHeroIdx = wrapIndex(index, dealsHeroSlides.length);
  const { hero, header, kicker, name, line } = dealsHeroSlides[dealsHeroIdx] as DealsHeroSlide;
  const layer = spareLayer('deals-hero');
  const pictures = distinct([hero, header]);
  // Tries the hero, then the header, then "", which removes the src and so ends the chain of
  // errors.
  const showNextPicture = () => layer.setPicture(pictures.shift() ?? '');
  // Both handlers are set before the first address, and as properties, so they replace those of
  // the slide this layer carried earlier.
  layer.image.onerror = showNextPicture;
  // The store's spotlights stand upright: cropped to the banner, only a magnified strip of them would show.
  layer.image.onload = () => layer.image.classList.toggle('upright', isPortraitNewsImage(layer.image));
  showNextPicture();
  layer.turnOn();
  byId('deals-hero-kicker').textContent = kicker;
  byId('deals-hero-title').textContent = name;
  byId('deals-hero-game').textContent = line;
  markDot(byId('deals-hero-dots'), dealsHeroIdx);
}

function dealsRestartTimer() {
  clearInterval(dealsHeroTimer);
  // In another view the tick does nothing, so the banner waits on its slide. After the last of
  // six, index 6 wraps to 0.
  dealsHeroTimer = setInterval(() => currentView === 'deals' && dealsShowSlide(dealsHeroIdx + 1), DEALS_HERO_MS);
}

/**
 * Restarting gives the chosen slide its full 7 seconds; a pick at second 6 would otherwise be gone
 * after one.
 */
function turnTo(index: number) {
  dealsShowSlide(index);
  dealsRestartTimer();
}

export function dealsBuildHero() {
  dealsHeroSlides = featuredSlides();
  byId('deals-hero').classList.toggle('hidden', dealsHeroSlides.length === 0);
  if (dealsHeroSlides.length === 0) return;
  const labels = dealsHeroSlides.map(({ name }, index) => `Featured deal ${index + 1}: ${name}`);
  buildDots(byId('deals-hero-dots'), labels, index => {
    ensureAudio();
    turnTo(index);
  });
  // With five slides cut to three, index 4 no longer exists and the banner starts over at 0.
  turnTo(dealsHeroIdx < dealsHeroSlides.length ? dealsHeroIdx : 0);
}

function openShownSlide() {
  ensureAudio();
  const slide = dealsHeroSlides[dealsHeroIdx];
  // The app id goes first; a slide without one opens its url, and one with neither does nothing.
  if (slide?.appid) shop.ask.openStorePage(slide.appid);
  else if (slide?.url) shop.ask.openShopUrl(slide.url);
}

export const startDealsHero = () => onActivate(byId('deals-hero'), openShownSlide);
