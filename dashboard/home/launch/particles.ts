// Draws the gold of the launch transition: particles that gather into the logo, or the plain logo
// where motion is unwelcome or the particles cannot be had.

import { reducedMotion } from '../../core/motion/motion.ts';
import { perfTierInfo } from '../../core/motion/tier.ts';
import { byId } from '../../core/ui/dom.ts';
import {
  breathAt,
  breathe,
  driftAway,
  fadeAt,
  fly,
  leave,
  type Particle,
  type Point,
  SHADES,
  spawn,
  stageOf,
} from './flight.ts';
import { LOGO_URL, sampleLogo } from './logo.ts';

type Phase = 'idle' | 'swarm' | 'pulse' | 'out';

/** More pixels than this per side would cost more than they show. */
const LARGEST_RATIO = 1.5;
const LONGEST_STEP_MS = 50;

const mostParticles = () => ((navigator.hardwareConcurrency || 8) <= 4 ? 1600 : 2500);

export function createLaunchParticles() {
  const canvas = () => byId<HTMLCanvasElement>('lo-canvas');
  const logo = () => byId<HTMLImageElement>('lo-logo-img');
  const isStill = reducedMotion();

  /** One try for the life of the page. */
  let sampling: Promise<Point[] | null> | null = null;
  /** A start that waits for the sample is dropped when anything came after it. */
  let startCount = 0;

  let context: CanvasRenderingContext2D | null = null;
  let stage = stageOf(0, 0);
  let particles: Particle[] = [];
  let phase: Phase = 'idle';
  let phaseStart = 0;
  let lastFrame = 0;
  let pendingFrame = 0;

  const setFormed = (formed: boolean) => byId('launch-overlay').classList.toggle('formed', formed);

  function enter(next: Phase, now = performance.now()) {
    phase = next;
    phaseStart = now;
    if (next === 'pulse') setFormed(true);
  }

  function prime() {
    if (!isStill) sampling ??= sampleLogo(mostParticles()).catch(() => null);
    return sampling;
  }

  function fit() {
    const ratio = Math.min(devicePixelRatio || 1, LARGEST_RATIO);
    stage = stageOf(innerWidth, innerHeight);
    canvas().width = Math.max(1, Math.round(stage.width * ratio));
    canvas().height = Math.max(1, Math.round(stage.height * ratio));
    // Without graphics hardware a surface that the processor keeps is drawn three times as fast.
    context = canvas().getContext('2d', { willReadFrequently: perfTierInfo()?.software });
    context?.scale(ratio, ratio);
  }

  function move(now: number) {
    const passed = Math.max(0, now - phaseStart);
    const stepMs = Math.min(LONGEST_STEP_MS, now - lastFrame);
    lastFrame = now;
    if (phase === 'swarm') {
      let arrived = 0;
      for (const particle of particles) if (fly(particle, passed)) arrived++;
      if (arrived === particles.length) enter('pulse', now);
    } else if (phase === 'pulse') {
      const breath = breathAt(passed);
      for (const particle of particles) breathe(particle, stage, breath, now);
    } else {
      const fade = fadeAt(passed);
      for (const particle of particles) driftAway(particle, fade, stepMs);
      if (fade === 1) particles = [];
    }
  }

  function clear() {
    context?.clearRect(0, 0, stage.width, stage.height);
  }

  function draw() {
    if (!context) return;
    clear();
    context.globalCompositeOperation = 'lighter';
    for (const { x, y, radius, shade, alpha } of particles) {
      if (alpha <= 0.01) continue;
      context.globalAlpha = alpha;
      context.fillStyle = SHADES[shade] ?? '';
      context.beginPath();
      context.arc(x, y, radius, 0, 2 * Math.PI);
      context.fill();
    }
  }

  function frame(now: number) {
    pendingFrame = requestAnimationFrame(frame);
    move(now);
    draw();
  }

  function showStaticLogo() {
    logo().src = LOGO_URL;
    logo().classList.remove('hidden');
    setFormed(true);
  }

  function stop() {
    startCount++;
    cancelAnimationFrame(pendingFrame);
    pendingFrame = 0;
    phase = 'idle';
    particles = [];
    logo().classList.add('hidden');
    setFormed(false);
    clear();
  }

  return {
    /** Reads the logo ahead of the first launch. */
    prime,
    /** `formed` shows the logo at once. */
    async start(formed: boolean) {
      stop();
      const mine = startCount;
      const spots = await prime();
      if (mine !== startCount) return;
      if (!spots) return showStaticLogo();
      fit();
      particles = spots.map(spot => spawn(spot, stage, formed));
      lastFrame = performance.now();
      enter(formed ? 'pulse' : 'swarm', lastFrame);
      pendingFrame = requestAnimationFrame(frame);
    },
    /** Sends the particles away, wherever they are now. */
    out() {
      startCount++;
      setFormed(false);
      if (phase === 'idle' || phase === 'out') return;
      for (const particle of particles) leave(particle, stage);
      enter('out');
    },
    stop,
  };
}
