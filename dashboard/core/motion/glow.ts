// Gold particles slide out from under the one control that is pointed at.
import { between } from '../../../common/random.ts';
import { pad } from '../../pad/api.ts';
import { exposeHooks } from '../hooks.ts';
import { el } from '../ui/dom.ts';
import { perfTierInfo } from './tier.ts';

const GLOW_FX_SELECTOR =
  'a[href], button, input, select, textarea, [role="tab"], [role="button"], [role="link"], .card, .friend-row, .gicon, .lib-tile, .news-card, .wn-card';

const MOST_PARTICLES = 90;
const EMIT_EVERY_MS = 42;
const PER_EMISSION = 2;
/** More pixels than this per side would cost more than they show. */
const LARGEST_RATIO = 1.5;
const GOLD = '240,212,138';
const CLIP_STEP_PX = 64;

interface Particle {
  x: number;
  y: number;
  /** In pixels per second. */
  vx: number;
  vy: number;
  /** In seconds. */
  age: number;
  life: number;
  size: number;
}

function particleFrom({ left, top, width, height }: DOMRect): Particle {
  const x = between(left, left + width);
  const y = between(top + 0.35 * height, top + height);
  const dx = x - (left + width / 2);
  const dy = y - (top + height / 2);
  const speed = between(14, 44) / (Math.hypot(dx, dy) || 1);
  return { x, y, vx: dx * speed, vy: dy * speed - 7, age: 0, life: between(0.8, 1.5), size: between(1, 2.6) };
}

function createLayer() {
  const canvas = el('canvas', { id: 'glow-fx', 'aria-hidden': 'true' });
  const context = canvas.getContext('2d');
  document.body.append(canvas);
  return { canvas, context };
}

/** Also while the mouse has long rested on a control: nobody watches. */
const isPageStill = () => document.hidden || document.documentElement.matches('.anim-paused, .idle-settled');

function createGlowFx() {
  let layer: ReturnType<typeof createLayer> | null = null;
  let particles: Particle[] = [];
  let target: Element | null = null;
  let lastEmission = 0;
  let lastFrame = 0;
  let pending = 0;
  /** Erasing only these keeps the glass under the layer from being painted anew. */
  let drawn: { x: number; y: number; radius: number }[] = [];

  function fit() {
    if (!layer?.context) return;
    const ratio = Math.min(devicePixelRatio || 1, LARGEST_RATIO);
    layer.canvas.width = Math.round(innerWidth * ratio);
    layer.canvas.height = Math.round(innerHeight * ratio);
    layer.context.setTransform(ratio, 0, 0, ratio, 0, 0);
    drawn = [];
  }

  function erase(context: CanvasRenderingContext2D) {
    for (const { x, y, radius } of drawn) {
      context.clearRect(x - radius - 1, y - radius - 1, 2 * radius + 2, 2 * radius + 2);
    }
    drawn = [];
  }

  /** The browser paints anew all that the layer covers, the glass below it included: so it covers only what is drawn. */
  function clip(canvas: HTMLCanvasElement) {
    const inset = (edges: number[]) => Math.floor(Math.min(...edges) / CLIP_STEP_PX) * CLIP_STEP_PX;
    const top = inset(drawn.map(({ y, radius }) => y - radius));
    const right = inset(drawn.map(({ x, radius }) => innerWidth - x - radius));
    const bottom = inset(drawn.map(({ y, radius }) => innerHeight - y - radius));
    const left = inset(drawn.map(({ x, radius }) => x - radius));
    canvas.style.clipPath = drawn.length ? `inset(${top}px ${right}px ${bottom}px ${left}px)` : 'inset(50%)';
  }

  function emit(now: number) {
    if (target && !target.isConnected) target = null;
    if (!target || now - lastEmission <= EMIT_EVERY_MS) return;
    lastEmission = now;
    const box = target.getBoundingClientRect();
    if (!box.width || !box.height) return;
    for (let count = 0; count < PER_EMISSION; count++) particles.push(particleFrom(box));
    particles = particles.slice(-MOST_PARTICLES);
  }

  function move(seconds: number) {
    for (const particle of particles) {
      particle.age += seconds;
      particle.x += particle.vx * seconds;
      particle.y += particle.vy * seconds;
      particle.vx *= 1 - 0.7 * seconds;
      particle.vy *= 1 - 0.7 * seconds;
    }
    particles = particles.filter(({ age, life }) => age < life);
  }

  function draw(context: CanvasRenderingContext2D) {
    context.globalCompositeOperation = 'lighter';
    for (const { x, y, age, life, size } of particles) {
      context.fillStyle = `rgba(${GOLD},${((1 - age / life) * 0.75).toFixed(3)})`;
      context.beginPath();
      context.arc(x, y, size, 0, 2 * Math.PI);
      context.fill();
      drawn.push({ x, y, radius: size + 1 });
    }
    context.globalCompositeOperation = 'source-over';
  }

  function frame(now: number) {
    pending = 0;
    const { canvas, context } = layer ?? {};
    if (!canvas || !context) return;
    erase(context);
    if (isPageStill()) {
      particles = [];
      lastFrame = 0;
      return;
    }
    const seconds = lastFrame ? Math.min((now - lastFrame) / 1000, 0.05) : 0;
    lastFrame = now;
    emit(now);
    move(seconds > 0 ? seconds : 0.016);
    draw(context);
    clip(canvas);
    if (particles.length || target) pending = requestAnimationFrame(frame);
    else lastFrame = 0;
  }

  function start() {
    if (pending) return;
    if (!layer) {
      layer = createLayer();
      fit();
      addEventListener('resize', fit);
      // A graphics driver that restarts takes the scale away with the picture.
      layer.canvas.addEventListener('contextrestored', fit);
    }
    pending = requestAnimationFrame(frame);
  }

  return {
    /** The one control that glows from now on; null for none. */
    setTarget(element: Element | null) {
      target = element;
      // Without graphics hardware each of its frames would have the whole window drawn anew.
      if (element && !perfTierInfo()?.software) start();
    },
    state: () => ({ particles: particles.length, hasTarget: target !== null, running: pending !== 0 }),
  };
}

export const glowFx = createGlowFx();

export function startGlow() {
  const onOver = ({ target }: MouseEvent) => {
    if (pad.ask.padOn()) return;
    glowFx.setTarget(target instanceof Element ? target.closest(GLOW_FX_SELECTOR) : null);
  };
  document.addEventListener('mouseover', onOver, { capture: true });
  exposeHooks({ __glowFx: glowFx.state });
}
