// The feed of What's New: the newest announcements of the whole library, each once.
import type { NewsItem } from '../../../bridge/host.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { effAppid } from '../../core/stores/values.ts';
import { wnArtKey } from '../feed/candidates.ts';

const WN_MAX_ITEMS = 60;

export interface Story {
  g: LibraryGame;
  it: NewsItem;
}

export const wnState = {
  /** Newest first. */
  items: [] as Story[],
  /** Every key that was ever merged, so that what the limit pushed out does not come back. */
  seenUrls: new Set<string>(),
  /** When the last sweep with an answer ended. */
  lastFetch: 0,
  loading: false,
  /** The feed holds stored items, and a sweep is still owed. */
  seeded: false,
};

/** The picture that a card of an announcement has shown, by `wnArtKey`: later cards start from it. */
export const wnCardPainted = new Map<string, string>();

export const keyOfStory = ({ g, it }: Story) => wnArtKey(g, it);

export function wnMerge(items: NewsItem[], g: LibraryGame) {
  for (const it of items) {
    const key = wnArtKey(g, it);
    if (!wnState.seenUrls.has(key)) {
      wnState.seenUrls.add(key);
      wnState.items.push({ g, it });
      continue;
    }
    // The stored feed holds only the beginning of a body.
    const known = wnState.items.find(story => keyOfStory(story) === key && effAppid(story.g) === effAppid(g));
    if (known) known.it.c = it.c;
  }
  wnState.items.sort((a, b) => (b.it.d || 0) - (a.it.d || 0) || (a.it.t ?? '').localeCompare(b.it.t ?? ''));
  wnState.items.splice(WN_MAX_ITEMS);
}
