// The brand's logo as points: where the launch's gold particles belong.
import type { Point } from './flight.ts';

export const LOGO_URL = 'dunmarrow-logo.png';

const GRID = 176;
/** Fainter pixels belong to the logo's soft edge. */
const LEAST_ALPHA = 110;

/** Evenly spread over the rows. */
function thinOut(points: Point[], most: number): Point[] {
  const stride = points.length / most;
  return stride <= 1 ? points : Array.from({ length: most }, (_, index) => points[Math.floor(index * stride)] as Point);
}

/** Each side counts from 0 to 1. Rejects when there is no logo to see. */
export async function sampleLogo(most: number): Promise<Point[]> {
  const logo = new Image();
  logo.src = LOGO_URL;
  await logo.decode();
  const context = new OffscreenCanvas(GRID, GRID).getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('no surface to read the logo from');
  context.drawImage(logo, 0, 0, GRID, GRID);
  const { data } = context.getImageData(0, 0, GRID, GRID);
  const points: Point[] = [];
  for (let pixel = 0; pixel < GRID * GRID; pixel++) {
    if ((data[4 * pixel + 3] ?? 0) <= LEAST_ALPHA) continue;
    points.push({ x: (pixel % GRID) / GRID, y: Math.floor(pixel / GRID) / GRID });
  }
  if (!points.length) throw new Error('the logo is empty');
  return thinOut(points, most);
}
