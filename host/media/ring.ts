// The log that a media service keeps for its own section of the diagnostics.

export function createRing(tag: string, mostLines: number) {
  const lines: string[] = [];
  return {
    log(message: string) {
      if (lines.push(`[${tag}] ${message}`) > mostLines) lines.shift();
    },
    lines: () => [...lines],
  };
}
