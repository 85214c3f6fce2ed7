// The feedback form of an outside service: embedded when its tab first shows, or opened in the user's browser.
import { BUILD, SERVICES } from '../../../common/services.ts';
import { openInBrowser } from '../../core/desktop.ts';
import { playbackDiag } from '../../core/diag.ts';
import { currentView } from '../../core/shell/views.ts';
import { ensureAudio, sndFocus } from '../../core/sound/sounds.ts';
import { byId } from '../../core/ui/dom.ts';
import { appVersion } from '../about/version.ts';
import { onClick } from '../cards/controls.ts';

const LOAD_GRACE_MS = 15_000;

let feedbackFrameBuilt = false;

function feedbackFormUrl(embed: boolean) {
  const query = `version=${encodeURIComponent(appVersion())}&screen=${encodeURIComponent(currentView)}`;
  return `${SERVICES.feedbackForms}/${embed ? 'embed' : 'r'}/${BUILD.FEEDBACK_FORM_ID}?${query}`;
}

function feedbackShowFallback() {
  const note = byId('feedback-fallback');
  if (!note.classList.contains('hidden')) return;
  note.classList.remove('hidden');
  playbackDiag('settings', 'feedback form embed did not load; the browser door is offered instead');
}

/** The service hears nothing of the app before this. */
export function ensureFeedbackForm() {
  if (feedbackFrameBuilt) return;
  feedbackFrameBuilt = true;
  const frame = byId<HTMLIFrameElement>('feedback-frame');
  const feedbackLoadTimer = setTimeout(feedbackShowFallback, LOAD_GRACE_MS);
  frame.addEventListener('load', () => clearTimeout(feedbackLoadTimer));
  frame.addEventListener('error', feedbackShowFallback);
  if (!navigator.onLine) feedbackShowFallback();
  frame.src = feedbackFormUrl(true);

  // A frame reports "load" for the engine's own error page too. Only a request beside it tells that nobody answers.
  fetch(frame.src, { method: 'HEAD', mode: 'no-cors' }).catch(() => {
    frame.classList.add('hidden');
    feedbackShowFallback();
  });
}

export function startFeedback() {
  onClick('feedback-open', () => {
    ensureAudio();
    sndFocus();
    openInBrowser(feedbackFormUrl(false));
  });
}
