// Runs in the page's head. Marks the document for the style sheets and publishes the record for the page's code.
import { attempt } from '../../../common/attempt.ts';
import { judgeRenderer, judgeTier, type PerfTierInfo } from './tier.ts';

const info: PerfTierInfo = {
  tier: 'strong',
  forced: '',
  cores: 0,
  deviceMemory: 0,
  renderer: '',
  software: false,
  integrated: false,
};

/** Asks a throw-away 3D context, which is given back at once. */
function readRenderer(): string {
  const surface = document.createElement('canvas');
  const context = (surface.getContext('webgl') ?? surface.getContext('experimental-webgl')) as WebGLRenderingContext;
  const names = context.getExtension('WEBGL_debug_renderer_info');
  const renderer = context.getParameter(names ? names.UNMASKED_RENDERER_WEBGL : context.RENDERER);
  context.getExtension('WEBGL_lose_context')?.loseContext();
  return String(renderer ?? '');
}

try {
  info.forced = attempt(() => localStorage.getItem('zolvarin-perf-tier') ?? '', '');
  info.cores = navigator.hardwareConcurrency || 0;
  info.deviceMemory = (navigator as { deviceMemory?: number }).deviceMemory || 0;
  info.renderer = attempt(readRenderer, '');
  Object.assign(info, judgeRenderer(info.renderer));
  info.tier = judgeTier(info);
  document.documentElement.classList.add(`perf-${info.tier}`);
  document.documentElement.classList.toggle('cpu-drawn', info.software);
} finally {
  Object.assign(globalThis, { __perfTierInfo: info });
}
