// The uninstall face: one choice about the user's data, then the hand-over to the helper.
import { answerOf, byId, setupApi } from './page.ts';

/**
 * Each name is also the end of a card's id, as in "choice-keep".
 */
const CHOICES = ['keep', 'delete'] as const;
type DataChoice = (typeof CHOICES)[number];

const button = byId<HTMLButtonElement>('btn-uninstall');
const status = byId('uninstall-status');
/**
 * Keeping the data is the default until a card is clicked. pickChoice() does not run at load, so
 * the page itself must mark the same card.
 */
let dataChoice: DataChoice = 'keep';

function pickChoice(picked: DataChoice) {
  dataChoice = picked;
  for (const choice of CHOICES) {
    const card = byId(`choice-${choice}`);
    // With a second argument toggle() returns that state, so the class and ariaPressed cannot
    // disagree.
    card.ariaPressed = String(card.classList.toggle('on', choice === picked));
  }
}

/**
 * After a success the button stays disabled, because the window is about to close. A failure
 * enables it again with the choice unchanged.
 */
async function uninstall() {
  button.disabled = true;
  status.textContent = 'Closing Zolvarin and removing it. This window will close.';
  const answer = await answerOf(setupApi.beginUninstall?.({ keepData: dataChoice === 'keep' }));
  if (answer?.ok) return;
  button.disabled = false;
  status.textContent = answer?.error || 'The uninstaller could not start.';
}

export function wireUninstallFace() {
  for (const choice of CHOICES) byId(`choice-${choice}`).addEventListener('click', () => pickChoice(choice));
  button.addEventListener('click', () => void uninstall());
}
