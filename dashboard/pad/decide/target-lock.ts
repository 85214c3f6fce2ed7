// Keeps the free cursor's target steady: another control takes over only after it has been aimed at for a moment.

interface Lock<Target> {
  target: Target | null;
  challenger: Target | null;
  challengerSince: number;
}

/** `aimedAt` is what the cursor would take now; `holds` says that it is still on or just beside its target. */
export function nextLock<Target>(
  lock: Lock<Target>,
  { aimedAt, holds, now, dwellMs }: { aimedAt: Target | null; holds: boolean; now: number; dwellMs: number },
): Lock<Target> {
  if (aimedAt === lock.target || (lock.target && holds)) return { ...lock, challenger: null };
  if (aimedAt && aimedAt !== lock.challenger) return { ...lock, challenger: aimedAt, challengerSince: now };
  if (aimedAt && now - lock.challengerSince < dwellMs) return lock;
  return { ...lock, target: aimedAt, challenger: null };
}
