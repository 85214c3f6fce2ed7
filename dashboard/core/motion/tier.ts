// How strong the machine is. Decided once, in the page's head, before any style sheet or content exists.

export interface PerfTierInfo {
  tier: 'strong' | 'weak';
  /** What stands in page storage, set there by hand; "" for nothing. */
  forced: string;
  /** 0 when the engine does not tell. */
  cores: number;
  /** GB; 0 when the engine does not tell. */
  deviceMemory: number;
  /** "" without a 3D context. */
  renderer: string;
  software: boolean;
  integrated: boolean;
}

/** Missing where the head script could not run. */
export const perfTierInfo = () => (globalThis as { __perfTierInfo?: PerfTierInfo }).__perfTierInfo;

export const isWeakMachine = () => perfTierInfo()?.tier === 'weak';

const SOFTWARE = /swiftshader|llvmpipe|softpipe|software|basic render/;
const DISCRETE = /radeon rx|geforce|quadro|\brtx\b|\bgtx\b|arc [ab]\d/;
const INTEGRATED =
  /intel.*(?:hd graphics|iris)|iris\s?(?:plus|xe)|radeon\(tm\) graphics|amd radeon graphics|radeon vega/;

export function judgeRenderer(name: string) {
  const renderer = name.toLowerCase();
  return { software: SOFTWARE.test(renderer), integrated: !DISCRETE.test(renderer) && INTEGRATED.test(renderer) };
}

/** Weak only when a signal says so; what the engine does not report never makes a machine weak. */
export function judgeTier({ forced, cores, deviceMemory, software, integrated }: Omit<PerfTierInfo, 'tier'>) {
  if (forced === 'weak' || forced === 'strong') return forced;
  const fewCores = cores >= 1 && cores <= 4;
  const littleMemory = deviceMemory > 0 && deviceMemory <= 2;
  return software || integrated || fewCores || littleMemory ? 'weak' : 'strong';
}

/** The line that opens the diagnostics log. */
export function tierLine({ tier, cores, deviceMemory, renderer, forced }: PerfTierInfo) {
  const signals = [
    `threads ${cores || '?'}`,
    deviceMemory && `deviceMemory ${deviceMemory}GB`,
    renderer ? `GPU "${renderer}"` : 'no WebGL renderer',
    forced && `forced ${forced}`,
  ];
  return `performance tier: ${tier} (${signals.filter(Boolean).join(', ')})`;
}
