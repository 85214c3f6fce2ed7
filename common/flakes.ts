// The field of torn gold flakes: where each one stands and how it drifts, turns and twinkles.
// It is seeded, so every launch shows the same sky, and a larger field begins with all flakes of a smaller one.

export interface GoldFlake {
  /** How near: 0 far, 1 mid, 2 near. */
  tier: 0 | 1 | 2;
  /** Width in pixels; the height is 0.55 of it. */
  size: number;
  opacity: number;
  /** How far the drift carries it. */
  reach: number;
  /** Seconds of one drift. */
  driftCycle: number;
  driftDelay: number;
  /** Seconds of one rhythm of light. */
  lightCycle: number;
  lightDelay: number;
  /** Its place, as parts of the window. */
  x: number;
  y: number;
  /** An index into `DRIFTS`. */
  drift: number;
  glimmers: boolean;
  /** In degrees. */
  turn: number;
  /** An index into `FLAKE_SHAPES`. */
  shape: number;
}

const SEED = 20261118;

function seededDraws() {
  let state = SEED;
  return () => {
    state = (1664525 * state + 1013904223) % 2 ** 32;
    return state / 2 ** 32;
  };
}

/** Least size and opacity of each tier, and what a draw adds; the same for the seconds of a drift. */
const TIERS = [
  { size: [2, 1], opacity: [0.14, 0.12], drift: [70, 25], reach: 0.45 },
  { size: [3, 1.5], opacity: [0.28, 0.16], drift: [45, 20], reach: 0.8 },
  { size: [5, 2], opacity: [0.5, 0.2], drift: [28, 14], reach: 1.3 },
] as const;

/** A lively field drifts further and faster and flashes more often. */
export function goldFlakes(count: number, lively = false, draw = seededDraws()): GoldFlake[] {
  const from = ([least, more]: readonly [number, number]) => least + more * draw();
  const pace = lively
    ? { reach: 1.5, drift: 0.6, light: 0.65, glimmerEvery: 3 }
    : { reach: 1, drift: 1, light: 1, glimmerEvery: 4 };

  // Every flake takes the same eleven draws in the same order, or all that follow would move.
  return Array.from({ length: count }, (_, index) => {
    const depth = draw();
    const tier = depth < 0.44 ? 0 : depth < 0.78 ? 1 : 2;
    const look = TIERS[tier];
    const size = from(look.size);
    const opacity = from(look.opacity);
    const driftCycle = from(look.drift) * pace.drift;
    const lightCycle = from([6, 8]) * pace.light;
    const x = from([2, 96]) / 100;
    const y = from([3, 94]) / 100;
    return {
      tier,
      size,
      opacity,
      reach: look.reach * pace.reach,
      driftCycle,
      lightCycle,
      x,
      y,
      drift: index % 5,
      glimmers: index % pace.glimmerEvery === 1,
      driftDelay: -draw() * driftCycle,
      lightDelay: -draw() * lightCycle,
      turn: 360 * draw(),
      shape: Math.floor(4 * draw()),
    };
  });
}

// ---- shapes

export const FLAKE_BOX = { width: 36, height: 22 };

/** Torn outlines, in percent of the box. */
export const FLAKE_SHAPES: readonly (readonly [number, number])[][] = [
  [
    [8, 12],
    [92, 0],
    [100, 78],
    [55, 100],
    [0, 68],
  ],
  [
    [0, 22],
    [62, 0],
    [100, 30],
    [82, 100],
    [18, 88],
  ],
  [
    [14, 0],
    [100, 12],
    [88, 92],
    [30, 100],
    [0, 45],
  ],
  [
    [0, 8],
    [78, 0],
    [100, 62],
    [58, 100],
    [6, 92],
  ],
];

/** Metal that catches the light: positions and colours of a gradient across the box. */
export const FLAKE_GOLD: readonly [number, string][] = [
  [0, '#f7e3ac'],
  [0.3, '#e8c97a'],
  [0.55, '#c9a24a'],
  [0.78, '#f0d48a'],
  [1, '#d9b45b'],
];

// ---- motion

/** A phase from 0 to 1, then the values that hold there. */
type Stop = readonly number[];

/** Phase; way across and down in percent of the window's larger side; scale; turn in degrees. Each ends as it began. */
export const DRIFTS: readonly Stop[][] = [
  [
    [0, 0, 0, 1, 0],
    [0.33, 3, -2, 1.15, 120],
    [0.66, -2, 2.5, 0.92, 240],
    [1, 0, 0, 1, 360],
  ],
  [
    [0, 0, 0, 1, 0],
    [0.33, -3.5, 2, 0.9, 120],
    [0.66, 2, -3, 1.12, 240],
    [1, 0, 0, 1, 360],
  ],
  [
    [0, 0, 0, 1, 0],
    [0.33, 2.5, 3, 1.1, 120],
    [0.66, -3, -2, 0.95, 240],
    [1, 0, 0, 1, 360],
  ],
  [
    [0, 0, 0, 1, 0],
    [0.25, -4, -1.5, 1.12, 90],
    [0.5, 1.5, -3.5, 0.9, 180],
    [0.75, 3, 2, 1.08, 270],
    [1, 0, 0, 1, 360],
  ],
  [
    [0, 0, 0, 1, 0],
    [0.25, 3.5, 3, 0.92, 90],
    [0.5, -2.5, 3.5, 1.14, 180],
    [0.75, -4, -2.5, 0.94, 270],
    [1, 0, 0, 1, 360],
  ],
];

export const TWINKLE: readonly Stop[] = [
  [0, 1],
  [0.5, 0.45],
  [1, 1],
];

/** Sharp flashes with uneven gaps, then a rest. */
export const GLIMMER: readonly Stop[] = [
  [0, 1],
  [0.06, 1.8],
  [0.12, 0.45],
  [0.2, 1.5],
  [0.28, 1],
  [0.55, 0.6],
  [0.63, 1.7],
  [0.72, 1],
  [1, 1],
];

const STEPS = 100;

/** The curve of `ease-in-out`, solved once: every flake asks for it in every frame. */
const EASE = Array.from({ length: STEPS + 1 }, (_, step) => {
  const wanted = step / STEPS;
  const curve = (first: number, second: number, at: number) =>
    3 * first * at * (1 - at) ** 2 + 3 * second * at ** 2 * (1 - at) + at ** 3;
  let low = 0;
  let high = 1;
  for (let halving = 0; halving < 40; halving++) {
    const middle = (low + high) / 2;
    if (curve(0.42, 0.58, middle) < wanted) low = middle;
    else high = middle;
  }
  return curve(0, 1, low);
});

function easeInOut(part: number): number {
  if (part <= 0) return 0;
  if (part >= 1) return 1;
  const step = Math.floor(part * STEPS);
  const from = EASE[step] as number;
  return from + ((EASE[step + 1] as number) - from) * (part * STEPS - step);
}

/** The values at a phase, eased between the stops around it. */
function sampleStops(stops: readonly Stop[], phase: number): number[] {
  const next = Math.max(
    1,
    stops.findIndex(stop => (stop[0] as number) >= phase),
  );
  const from = stops[next - 1] as Stop;
  const to = stops[next] as Stop;
  const [start, end] = [from[0] as number, to[0] as number];
  const eased = easeInOut((phase - start) / (end - start));
  return from.slice(1).map((value, index) => value + ((to[index + 1] as number) - value) * eased);
}

interface FlakePose {
  /** In percent of the window's larger side. */
  dx: number;
  dy: number;
  scale: number;
  turn: number;
  opacity: number;
}

const phaseAt = (seconds: number, delay: number, cycle: number) => ((seconds - delay) % cycle) / cycle;

/** How a flake stands after some seconds. */
export function flakePose(flake: GoldFlake, seconds: number): FlakePose {
  const path = DRIFTS[flake.drift] as Stop[];
  const [dx, dy, scale, turn] = sampleStops(path, phaseAt(seconds, flake.driftDelay, flake.driftCycle)) as [
    number,
    number,
    number,
    number,
  ];
  const cycle = flake.glimmers ? 1.4 * flake.lightCycle : flake.lightCycle;
  const [light] = sampleStops(flake.glimmers ? GLIMMER : TWINKLE, phaseAt(seconds, flake.lightDelay, cycle)) as [
    number,
  ];
  return {
    dx: dx * flake.reach,
    dy: dy * flake.reach,
    scale,
    turn: flake.turn + turn,
    opacity: Math.min(1, flake.opacity * light),
  };
}
