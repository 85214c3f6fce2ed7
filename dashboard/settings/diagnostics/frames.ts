// Measures the time between frames in short bursts, so that the measuring itself costs next to nothing.

const FIRST_BURST_MS = 4000;
const BURST_EVERY_MS = 10_000;
const INTERVALS = 44;

/** The mean frame interval of the last finished burst; 0 before the first. Written here only. */
export let lastAvgMs = 0;

let pendingFrame = 0;

function burst() {
  let firstAt = 0;
  let frames = 0;
  const count = (now: number) => {
    if (frames === 0) firstAt = now;
    if (frames++ < INTERVALS) pendingFrame = requestAnimationFrame(count);
    else lastAvgMs = (now - firstAt) / INTERVALS;
  };
  cancelAnimationFrame(pendingFrame);
  pendingFrame = requestAnimationFrame(count);
}

export function sampleFrames() {
  const turn = () => {
    setTimeout(turn, BURST_EVERY_MS);
    if (!document.hidden) burst();
  };
  setTimeout(turn, FIRST_BURST_MS);
  // A hidden page gets no frames: the whole time away would count as one of them.
  document.addEventListener('visibilitychange', () => cancelAnimationFrame(pendingFrame));
}
