// The diagnostics log of one run. Host and page each keep one; lines, counts and failure words are the same.

/** The most lines a log holds; the counts go on beyond it. */
export const DIAG_CAP = 1000;

/** What makes a message count as a failure. */
const DIAG_FAIL_RE =
  /fail|error|exhaust|could not|threw|unavailable|never |timed out|timeout|rejected|denied|no theme found/i;

export interface DiagStats {
  lines: number;
  failures: number;
}

/** Writes one line of a log: the feature's tag and what happened. */
export type WriteDiag = (tag: string, message: string) => void;

interface DiagLog {
  /** Never throws: a feature's logging must not stop its work. */
  record(tag: string, message: string): void;
  /** A copy, oldest first. */
  lines(): string[];
  /** A copy of the counts of each tag. */
  stats(): Record<string, DiagStats>;
}

export function createDiagLog(echo: (line: string) => void): DiagLog {
  const lines: string[] = [];
  const statsByTag = new Map<string, DiagStats>();

  return {
    record(tag, message) {
      const line = `[${tag}] ${message}`;
      lines.push(line);
      if (lines.length > DIAG_CAP) lines.shift();

      const stats = statsByTag.get(tag) ?? { lines: 0, failures: 0 };
      stats.lines += 1;
      if (DIAG_FAIL_RE.test(message)) stats.failures += 1;
      statsByTag.set(tag, stats);

      try {
        echo(line);
      } catch {
        // a closed console costs the echo, not the line
      }
    },
    lines: () => [...lines],
    stats: () => Object.fromEntries([...statsByTag].map(([tag, stats]) => [tag, { ...stats }])),
  };
}

/** An error as log text: its name unless that says nothing, and its message. */
export function diagErrText(error: unknown): string {
  const { name, message } = (error ?? {}) as { name?: unknown; message?: unknown };
  if (!message) return String(error);
  return name && name !== 'Error' ? `${name}: ${message}` : String(message);
}
