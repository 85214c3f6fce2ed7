// The eight views, of which one shows, and the bubble that slides under the tab of the current one.
import { home } from '../../home/api.ts';
import { intake } from '../../intake/api.ts';
import { library } from '../../library/api.ts';
import { news } from '../../news/api.ts';
import { players } from '../../players/api.ts';
import { shop } from '../../shop/api.ts';
import { announce } from '../events.ts';
import { reducedMotion } from '../motion/motion.ts';
import { ensureAudio, sndFocus } from '../sound/sounds.ts';
import type { ViewName } from '../stores/model.ts';
import { byId, zoomOf } from '../ui/dom.ts';

/** Written here only. */
export let currentView: ViewName = 'home';

interface View {
  hasTab: boolean;
  /** What lies behind the view, as a class of the page's body. */
  backdrop?: 'lib-bg' | 'apps-bg' | 'wn-bg';
  /** The heavy part of the view, built after the switch has painted. */
  render?: () => unknown;
  /** Views to browse in fall silent: the selected game's music waits for Home. */
  silent?: boolean;
}

const VIEWS: Record<ViewName, View> = {
  home: { hasTab: true },
  whatsnew: { hasTab: true, backdrop: 'wn-bg', silent: true, render: () => news.ask.loadWhatsNew() },
  collections: { hasTab: true, backdrop: 'lib-bg', silent: true, render: () => library.ask.renderCollections() },
  library: { hasTab: true, backdrop: 'lib-bg', silent: true, render: () => library.ask.renderLibrary() },
  apps: { hasTab: true, backdrop: 'apps-bg' },
  shop: { hasTab: false, silent: true },
  deals: { hasTab: false, backdrop: 'lib-bg', silent: true, render: () => news.ask.loadDeals() },
  dailies: { hasTab: true, backdrop: 'lib-bg', silent: true, render: () => news.ask.renderDailies() },
};

const NAMES = Object.keys(VIEWS) as ViewName[];
const TABS = NAMES.filter(name => VIEWS[name].hasTab);
const BACKDROPS = ['lib-bg', 'apps-bg', 'wn-bg'] as const;

const sectionOf = (name: ViewName) => byId(`view-${name}`);
const tabOf = (name: ViewName) => byId(`tab-${name}`);

// ---- the bubble

/** The longest that a view waits for the bubble before it is built. */
const LONGEST_SLIDE_MS = 500;

/** Where the bubble rests within the tab row; null until it is first placed. */
let bubbleX: number | null = null;
let bubbleAnim: Animation | null = null;

function moveTabBubble(animate: boolean) {
  const bubble = document.getElementById('tab-bubble');
  if (!bubble || !VIEWS[currentView].hasTab) return;
  const { offsetLeft: to, offsetWidth: width } = tabOf(currentView);
  const from = bubbleX;

  bubbleAnim?.cancel();
  bubbleAnim = null;
  bubbleX = to;
  bubble.style.width = `${width}px`;
  if (animate && from !== null && from !== to && !reducedMotion()) return slide(bubble, from, to);
  bubble.style.transform = `translateX(${to}px)`;
}

/** Stretches on the way, like a drop. */
function slide(bubble: HTMLElement, from: number, to: number) {
  const anim = bubble.animate(
    [
      { transform: `translateX(${from}px) scaleX(1)` },
      { transform: `translateX(${from + 0.45 * (to - from)}px) scaleX(1.1)`, offset: 0.45 },
      { transform: `translateX(${to}px) scaleX(1)` },
    ],
    { duration: 420, easing: 'cubic-bezier(.3,1.3,.4,1)', fill: 'forwards' },
  );
  bubbleAnim = anim;
  anim.onfinish = () => {
    bubble.style.transform = `translateX(${to}px)`;
    anim.cancel();
    if (bubbleAnim === anim) bubbleAnim = null;
  };
}

// ---- the switch

/** Runs the job once, after the switch has painted, and only if the user is still on the view. */
function afterSwitch(name: ViewName, job: () => unknown) {
  let isDue = true;
  const run = () => {
    if (isDue && currentView === name) job();
    isDue = false;
  };
  if (!bubbleAnim) return requestAnimationFrame(run);
  bubbleAnim.addEventListener('finish', run);
  bubbleAnim.addEventListener('cancel', run);
  setTimeout(run, LONGEST_SLIDE_MS);
}

function fadeIn(section: HTMLElement) {
  if (reducedMotion()) return;
  section.animate([{ opacity: 0.3 }, { opacity: 1 }], { duration: 180, easing: 'ease-out' });
}

function markTabs() {
  for (const name of TABS) {
    const tab = tabOf(name);
    tab.classList.toggle('active', name === currentView);
    tab.setAttribute('aria-selected', String(name === currentView));
  }
  const { hasTab } = VIEWS[currentView];
  document.querySelector('.tabs')?.classList.toggle('no-active', !hasTab);
  document.getElementById('btn-shop')?.classList.toggle('on', currentView === 'shop');
  if (hasTab) moveTabBubble(true);
}

function silence() {
  players.ask.stopMusic();
  players.ask.setMusicPausedForLibrary(true);
}

/** What a view needs besides its render. */
const ENTER: Partial<Record<ViewName, () => void>> = {
  library() {
    intake.ask.refreshSteamInstalled();
  },
  whatsnew() {
    players.ask.stopTrailer();
    updateWnHeroLift();
  },
  shop() {
    shop.ask.layoutShopWebview();
  },
  apps() {
    home.ask.setFocusArea('apps');
    home.ask.refreshFocus();
  },
  home() {
    if (home.ask.focusArea() === 'apps') home.ask.setFocusArea('strip');
    home.ask.refreshFocus();
    const game = home.ask.hubGame();
    if (!game) return;
    home.ask.setBackground(game);
    if (!players.ask.musicPausedForLibrary()) return;
    players.ask.setMusicPausedForLibrary(false);
    players.ask.scheduleMusic(game);
  },
};

/** The one way from view to view. With the current view it only builds and scrolls anew. */
export function showView(name: ViewName) {
  const previous = currentView;
  const view = VIEWS[name];
  currentView = name;
  shop.ask.closeShopMenu();
  if (name === 'apps') {
    home.ask.renderRunBar();
    home.ask.pollRunning();
  }

  if (previous === 'home' && name !== 'home') players.ask.stopTrailer();
  const hubGame = home.ask.hubGame();
  if (previous !== 'home' && name === 'home' && hubGame) players.ask.loadTrailer(hubGame);

  for (const backdrop of BACKDROPS) document.body.classList.toggle(backdrop, view.backdrop === backdrop);
  if (name !== 'whatsnew') news.ask.wnStopSlideshow();
  for (const other of NAMES) sectionOf(other).classList.toggle('hidden', other !== name);
  if (previous !== name && name !== 'shop') fadeIn(sectionOf(name));
  document.body.classList.toggle('shop-open', name === 'shop');
  shop.ask.showShopWebview(name === 'shop');
  markTabs();

  if (view.silent) silence();
  if (view.render) afterSwitch(name, view.render);
  ENTER[name]?.();

  const inControllerMode = document.documentElement.classList.contains('pad-mode');
  scrollTo({ top: 0, behavior: inControllerMode ? 'instant' : 'smooth' });
  announce('viewChanged', name);
  dispatchEvent(new Event('brisvale:viewchange'));
  news.ask.updateBackTop();
  home.ask.updateScrollDown();
}

// ---- the top bar's room

/** Its height where nothing can be measured. */
const USUAL_TOPBAR_PX = 86;

/** How much of the window's top the floating bar takes, wherever the page is scrolled to. */
export function topbarOccupied(): number {
  const bar = document.querySelector<HTMLElement>('.topbar');
  if (!bar) return USUAL_TOPBAR_PX;
  const margin = zoomOf(bar) * Number.parseFloat(getComputedStyle(bar).marginTop) || 0;
  return Math.round(margin + bar.getBoundingClientRect().height);
}

/** What's New lets its pictures reach up to the window's edge, under the bar. */
function updateWnHeroLift() {
  const lift = Math.round(topbarOccupied() / zoomOf(document.body));
  document.documentElement.style.setProperty('--wn-hero-lift', `${lift}px`);
}

// ---- wiring

function onResize() {
  updateWnHeroLift();
  if (shop.ask.shopMenuOpen()) shop.ask.positionShopMenu();
  if (intake.ask.launcherMenuOpen()) intake.ask.positionLauncherMenu();
  if (currentView === 'shop') shop.ask.layoutShopWebview();
  home.ask.updateStripFade();
}

export function startViews() {
  addEventListener('resize', onResize);
  for (const name of TABS) {
    tabOf(name).addEventListener('click', () => {
      ensureAudio();
      sndFocus();
      showView(name);
    });
  }
  moveTabBubble(false);
  updateWnHeroLift();
  // The tabs change their width with the window, with the text size, and when their font arrives.
  new ResizeObserver(() => moveTabBubble(false)).observe(byId('tab-home').parentElement as HTMLElement);
}
