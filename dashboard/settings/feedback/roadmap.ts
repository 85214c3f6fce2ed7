// The roadmap: three read-only lists that ship with each release.
import type { RoadmapBoard, RoadmapItem } from '../../../bridge/host.ts';
import { desktop } from '../../core/desktop.ts';
import { diagErrText, playbackDiag } from '../../core/diag.ts';
import { byId, el } from '../../core/ui/dom.ts';

/**
 * The tick is decoration, hidden from screen readers; the text is handed over as a child and so
 * shows as plain text.
 */
const entry = ({ text, done }: RoadmapItem) =>
  el(
    'li',
    { className: done ? 'done' : '' },
    el('span', { className: 'roadmap-box', 'aria-hidden': 'true' }, done && '✓'),
    el('span', {}, text),
  );

/**
 * Replaces what was there, so painting again on a later visit doubles nothing.
 */
function roadmapPaint(roadmapState: RoadmapBoard) {
  for (const list of ['bugs', 'future', 'ideas'] as const) {
    const entries = roadmapState[list].map(entry);
    byId(`roadmap-${list}`).replaceChildren(...(entries.length ? entries : [el('li', {}, 'Nothing here yet.')]));
  }
}

/**
 * Without a host, or when its answer is not ok, the lists stay as they are; an error is logged and
 * not thrown.
 */
export async function ensureRoadmap() {
  try {
    const answer = await desktop?.roadmapGetState?.();
    if (answer?.ok && answer.state) roadmapPaint(answer.state);
  } catch (error) {
    playbackDiag('settings', `roadmap load failed: ${diagErrText(error)}`);
  }
}
