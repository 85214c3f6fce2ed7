// The burst of platinum and gold with which the wizard greets.
import { anyOf, between } from '../../../common/random.ts';
import { reducedMotion } from '../../core/motion/motion.ts';

const PIECES_PER_CANNON = 80;
const LONGEST_S = 3.2;
/** The pieces move in steps of a fixed length, so that they fly alike on slow and on fast screens. */
const STEPS_PER_S = 60;
const INSET_PX = 6;
/** A piece counts as fallen this far below the window. */
const GONE_PX = 24;

const COLOURS = [
  ['#ffffff', '#c9c9d4'],
  ['#f5f5f7', '#a9a9b8'],
  ['#e8e8ec', '#8f8f9e'],
  ['#ffe9a8', '#d9b45b'],
  ['#f0d48a', '#b8912f'],
  ['#d9b45b', '#8a6508'],
] as const;

function firedPiece(x: number, y: number, degrees: number) {
  const direction = (degrees * Math.PI) / 180 + between(-0.275, 0.275);
  const speed = between(13, 22);
  return {
    x,
    y,
    speedX: Math.cos(direction) * speed,
    speedY: Math.sin(direction) * speed,
    width: between(6, 11),
    height: between(9, 16),
    angle: between(0, Math.PI),
    spin: between(-0.15, 0.15),
    phase: between(0, 2 * Math.PI),
    colours: anyOf(COLOURS) ?? COLOURS[0],
  };
}

type Piece = ReturnType<typeof firedPiece>;

/** One step of gravity, drag and flutter. */
function move(piece: Piece, seconds: number) {
  piece.speedX *= 0.992;
  piece.speedY = (piece.speedY + 0.14) * 0.995;
  piece.x += piece.speedX + 0.7 * Math.sin(6 * seconds + piece.phase);
  piece.y += piece.speedY;
  piece.angle += piece.spin;
}

/** Squeezed sideways, like a card that turns over. */
function draw(pen: CanvasRenderingContext2D, piece: Piece, seconds: number) {
  const { width, height, colours } = piece;
  pen.translate(piece.x, piece.y);
  pen.rotate(piece.angle);
  pen.scale(0.35 + 0.65 * Math.abs(Math.sin(5 * seconds + piece.phase)), 1);
  pen.fillStyle = colours[0];
  pen.fillRect(-width / 2, -height / 2, width / 2, height);
  pen.fillStyle = colours[1];
  pen.fillRect(0, -height / 2, width / 2, height);
  pen.resetTransform();
}

export function wizFireConfetti(canvas: HTMLCanvasElement) {
  const pen = reducedMotion() ? null : canvas.getContext('2d');
  if (!pen) return;
  const [width, height] = [innerWidth || 1280, innerHeight || 800];
  Object.assign(canvas, { width, height });
  canvas.classList.remove('hidden');

  const cannon = (x: number, degrees: number) =>
    Array.from({ length: PIECES_PER_CANNON }, () => firedPiece(x, height - INSET_PX, degrees));
  const pieces = [...cannon(INSET_PX, -62), ...cannon(width - INSET_PX, -118)];
  let firstFrameAt: number | undefined;
  let steps = 0;

  const frame = (now: number) => {
    firstFrameAt ??= now;
    const seconds = (now - firstFrameAt) / 1000;
    pen.clearRect(0, 0, width, height);
    for (; steps <= Math.min(seconds, LONGEST_S) * STEPS_PER_S; steps++) {
      for (const piece of pieces) move(piece, steps / STEPS_PER_S);
    }
    for (const piece of pieces) draw(pen, piece, seconds);
    if (seconds < LONGEST_S && pieces.some(({ y }) => y < height + GONE_PX)) {
      requestAnimationFrame(frame);
      return;
    }
    // Also gives back the memory of a picture as large as the window.
    canvas.width = 0;
    canvas.classList.add('hidden');
  };
  requestAnimationFrame(frame);
}
