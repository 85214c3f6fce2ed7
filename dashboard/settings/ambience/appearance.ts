// The look that the user chose, pushed into the page: theme, flakes, motion, text size, glass.
import { clamp } from '../../../common/clamp.ts';
import { AURORA_THEMES, BG_BLUR_DEFAULT, settings } from '../../core/stores/settings.ts';
import type { initGoldFlakes } from './flakes.ts';

type Theme = (typeof AURORA_THEMES)[number];

/**
 * These lists decide the tone of page and cards, the glass colours and the flake field; a theme in
 * neither is dark with gold flakes.
 */
const LIGHT_THEMES: readonly Theme[] = ['white', 'lightdazzle', 'sky'];
const DAZZLE_THEMES: readonly Theme[] = ['lightdazzle', 'darkdazzle'];

const FADE_MS = 470;

/** Flakes for the window's area: pixels per flake, the part that "Calm" keeps, and what "Flurry" makes of it. */
const FIELDS = {
  gold: { area: 9000, calm: 0.4, flurry: 2.2, most: 700 },
  dazzle: { area: 6500, calm: 0.35, flurry: 2.6, most: 850 },
};

/**
 * The usual count stays within 190 to 340. A 1920×1080 window with gold gives 2073600 / 9000, so
 * 230 flakes, 92 when calm and 506 in a flurry. At 340 a gold flurry would be 748 and is cut to
 * 700.
 */
function flakeCountFor(amount: typeof settings.flakeAmount, theme: Theme): number {
  const field = DAZZLE_THEMES.includes(theme) ? FIELDS.dazzle : FIELDS.gold;
  const usual = clamp(Math.round((innerWidth * innerHeight) / field.area), 190, 340);
  if (amount === 'calm') return Math.round(field.calm * usual);
  if (amount === 'flurry') return Math.min(field.most, Math.round(field.flurry * usual));
  return usual;
}

/** The values of every glass surface, from nearly solid (0) to clearest (1). */
function glassComponents(strength: number, isLight: boolean): Record<string, string> {
  // A straight line between both ends: light glass at strength 0.5 gets 0.95 - 0.51 * 0.5 = 0.695.
  const between = (solid: number, clear: number) => (solid + (clear - solid) * strength).toFixed(3);
  return {
    '--glass-rgb': isLight ? '255,255,255' : '22,24,36',
    '--glass-strong-rgb': isLight ? '255,255,255' : '30,33,46',
    '--glass-a': isLight ? between(0.95, 0.44) : between(0.97, 0.34),
    '--glass-strong-a': isLight ? between(0.97, 0.6) : between(0.98, 0.48),
    '--glass-blur-f': between(0.05, 1),
    '--glass-sat-f': between(0, 1),
    '--glass-clear-a': between(0.97, 0),
    '--glass-menu-a': between(0.97, 0.72),
  };
}

const toneOf = (theme: Theme) => (LIGHT_THEMES.includes(theme) ? 'light' : 'dark');

const chosenTheme = (): Theme => (AURORA_THEMES.includes(settings.auroraTheme) ? settings.auroraTheme : 'brisvale');

function setTheme() {
  const theme = chosenTheme();
  // The first theme is marked by having no attribute at all; the aurora reads that as "" and uses
  // its wider hue shifts.
  if (theme === 'brisvale') delete document.body.dataset.aurora;
  else document.body.dataset.aurora = theme;
  document.body.dataset.tone = toneOf(theme);
}

let isFading = false;

/** The lights go out, change their colour in the dark and come back. */
function fadeToTheme() {
  isFading = true;
  document.body.classList.add('theme-fading');
  // The theme is read when the timer fires, so a choice made during the fade is the one that comes
  // back.
  setTimeout(() => {
    isFading = false;
    setTheme();
    document.body.classList.remove('theme-fading');
  }, FADE_MS);
}

export function createAppearance(field: ReturnType<typeof initGoldFlakes>) {
  let last = { count: 72, lively: false };

  function paintFlakes() {
    const theme = chosenTheme();
    const wanted = { count: flakeCountFor(settings.flakeAmount, theme), lively: settings.flakeAmount === 'flurry' };
    // Rebuilding only on a real change lets other settings, such as the blur, be applied without
    // touching the flakes.
    if (wanted.count !== last.count || wanted.lively !== last.lively) {
      field?.buildGoldFlakes(wanted.count, wanted.lively);
    }
    last = wanted;
    // Told on each call, because the kind can change while the count does not: in a small window
    // gold and dazzle both come to 190.
    field?.setDazzleFlakes(DAZZLE_THEMES.includes(theme), wanted.count, wanted.lively);
  }

  return function applyAppearance(withFade = false) {
    // A change during a running fade is set at once instead of starting a second timer.
    if (withFade && !isFading) fadeToTheme();
    else setTheme();
    paintFlakes();

    const { body, documentElement: root } = document;
    body.classList.toggle('bg-still', settings.bgMotion === false);
    body.classList.toggle('text-large', settings.textSize === 'large');
    // The setting is a percentage. A missing or unreadable one counts as fully clear, while 0 is
    // kept as solid.
    const strength = Number.isFinite(settings.glassStrength) ? clamp(settings.glassStrength / 100, 0, 1) : 1;
    // The tone comes from the settings, not from the body, which still carries the old theme while
    // a fade runs.
    const glass = glassComponents(strength, toneOf(chosenTheme()) === 'light');
    for (const [name, value] of Object.entries(glass)) root.style.setProperty(name, value);
    const blur = Number.isFinite(settings.bgBlur) ? clamp(settings.bgBlur, 0, 40) : BG_BLUR_DEFAULT;
    root.style.setProperty('--bg-blur', `${blur}px`);

    const cards = AURORA_THEMES.find(theme => theme === settings.cardTheme);
    // Without a known card theme both attributes go, so nothing of an earlier choice stays behind.
    if (cards) Object.assign(body.dataset, { cardtheme: cards, cardtone: toneOf(cards) });
    else for (const name of ['cardtheme', 'cardtone']) delete body.dataset[name];
  };
}
