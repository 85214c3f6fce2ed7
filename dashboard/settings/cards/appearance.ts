// The Appearance card: theme, flakes, motion, text size and glass.
import { clamp } from '../../../common/clamp.ts';
import { ensureAudio, sndFocus } from '../../core/sound/sounds.ts';
import { saveSettings, settings } from '../../core/stores/settings.ts';
import { ddSetValue } from '../../core/ui/dropdowns.ts';
import { toast } from '../../core/ui/toast.ts';
import { onClick, onSlide, showOn, showSlider, syncSwitches } from './controls.ts';

/**
 * A choice is merged into the settings record, saved, applied through the callback the caller
 * hands in, and then painted back from the record. The controls hold no state of their own, so
 * syncAppearanceUI can run whenever the record has changed. The words in these lists are both the
 * stored values and the ends of element ids, such as set-flakes-calm, so a new word needs a button
 * to match.
 */
const FLAKE_AMOUNTS = ['calm', 'default', 'flurry'] as const;
const TEXT_SIZES = ['standard', 'large'] as const;

const select = (id: string) => document.getElementById(id) as HTMLSelectElement | null;

/**
 * A missing or empty card theme counts as 'same'.
 */
const hasOwnCards = () => Boolean(settings.cardTheme) && settings.cardTheme !== 'same';

export function syncAppearanceUI() {
  ddSetValue(select('set-theme'), settings.auroraTheme);
  ddSetValue(select('set-cardtheme'), settings.cardTheme || 'same');
  for (const amount of FLAKE_AMOUNTS) showOn(`set-flakes-${amount}`, settings.flakeAmount === amount);
  for (const size of TEXT_SIZES) showOn(`set-text-${size}`, settings.textSize === size);
  showSlider('set-glass', settings.glassStrength, '%');
  showSlider('set-bgblur', settings.bgBlur, 'px');
  const reset = document.getElementById('set-cardtheme-reset') as HTMLButtonElement | null;
  if (reset) reset.disabled = !hasOwnCards();
}

/**
 * Call it once: a second call would add every listener again, and each press would act twice.
 */
export function startAppearanceCard(applyAppearance: (withFade?: boolean) => void) {
  // The record changes first, because syncAppearanceUI reads it.
  function choose(change: Partial<typeof settings>, withFade = false) {
    ensureAudio();
    Object.assign(settings, change);
    saveSettings();
    applyAppearance(withFade);
    syncAppearanceUI();
    sndFocus();
  }
  /** While a slider moves: no sound, and only its own label follows. */
  function slide(change: Partial<typeof settings>) {
    Object.assign(settings, change);
    saveSettings();
    applyAppearance();
    // This can run in mid-drag because showSlider does not write to a slider that has the focus.
    syncAppearanceUI();
  }

  const theme = select('set-theme');
  theme?.addEventListener('change', () => choose({ auroraTheme: theme.value as typeof settings.auroraTheme }, true));
  const cardTheme = select('set-cardtheme');
  cardTheme?.addEventListener('change', () => choose({ cardTheme: cardTheme.value || 'same' }));
  // With nothing to reset, the press ends here without a sound or a save.
  onClick('set-cardtheme-reset', () => hasOwnCards() && choose({ cardTheme: 'same' }));
  for (const flakeAmount of FLAKE_AMOUNTS) onClick(`set-flakes-${flakeAmount}`, () => choose({ flakeAmount }));
  for (const textSize of TEXT_SIZES) onClick(`set-text-${textSize}`, () => choose({ textSize }));
  onClick('set-bgmotion-toggle', () => {
    // Only a stored false counts as off, so with no stored value the first press turns motion off.
    choose({ bgMotion: settings.bgMotion === false });
    // syncAppearanceUI does not paint the switches, so this one needs its own call.
    syncSwitches();
    toast(settings.bgMotion ? 'Background motion on.' : 'Background motion off. The background holds still.');
  });
  onSlide('set-glass', glassStrength => slide({ glassStrength }));
  onSlide('set-bgblur', bgBlur => slide({ bgBlur: clamp(bgBlur, 0, 40) }));
}
