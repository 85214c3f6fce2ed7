import type { LeftOut } from '../../../bridge/scans.ts';

const MOST_NAMES = 8;

/** Counts one dropped entry and keeps its name among the first few of that reason. */
export function leaveOut<Reason extends string>(leftOut: LeftOut<Reason>, reason: Reason, name: string): void {
  leftOut.filtered[reason] = (leftOut.filtered[reason] ?? 0) + 1;
  const names = leftOut.filteredNames[reason] ?? [];
  leftOut.filteredNames[reason] = names;
  if (name && names.length < MOST_NAMES && !names.includes(name)) names.push(name);
}
