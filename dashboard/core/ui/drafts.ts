// What the user has typed into an open window and not saved yet outlives a reload of the page.

/** `take` answers null while nothing is being typed; `reopen` gets its last answer back after a reload. */
export function keepDraft<Draft>(name: string, take: () => Draft | null, reopen: (draft: Draft) => void) {
  const key = `zolvarin-draft-${name}`;
  addEventListener('pagehide', () => {
    const draft = take();
    try {
      if (draft) sessionStorage.setItem(key, JSON.stringify(draft));
    } catch {
      // no room, or no storage at all
    }
  });
  try {
    const kept = sessionStorage.getItem(key);
    sessionStorage.removeItem(key);
    if (kept) reopen(JSON.parse(kept));
  } catch {
    // no storage, or a draft of another version
  }
}
