// The hub behind a launch as a small painted picture. To blur the live page at every frame is more than a machine
// without graphics hardware can do; behind so wide a blur, the page's pictures at an eighth of their size look the same.

const SCALE = 1 / 8;
/** As the style sheet blurs the live page. */
const BLUR_PX = 14;
const BRIGHTNESS = 0.68;

/** As the page lays it out: whole or cropped, and which part of it shows. */
function drawPicture(context: OffscreenCanvasRenderingContext2D, picture: HTMLImageElement) {
  const { x, y, width, height } = picture.getBoundingClientRect();
  const { naturalWidth, naturalHeight } = picture;
  const { objectFit, objectPosition } = getComputedStyle(picture);
  const fit = objectFit === 'cover' ? Math.max : Math.min;
  const scale = fit(width / naturalWidth, height / naturalHeight);
  const [atX = 50, atY = 50] = objectPosition.split(' ').map(Number.parseFloat);
  const left = x + ((width - scale * naturalWidth) * atX) / 100;
  const top = y + ((height - scale * naturalHeight) * atY) / 100;
  context.save();
  context.beginPath();
  context.rect(x, y, width, height);
  context.clip();
  context.drawImage(picture, left, top, scale * naturalWidth, scale * naturalHeight);
  context.restore();
}

/** The game's wide picture ends in the page's ground. */
function drawGround(context: OffscreenCanvasRenderingContext2D, from: number, to: number) {
  const rgb = getComputedStyle(document.body).getPropertyValue('--base-rgb');
  const ground = context.createLinearGradient(0, from, 0, to);
  ground.addColorStop(0, `rgba(${rgb}, 0)`);
  ground.addColorStop(1, `rgb(${rgb})`);
  context.fillStyle = ground;
  context.fillRect(0, 0, innerWidth, innerHeight);
}

const isSeen = (picture: HTMLImageElement) => {
  const { top, right, bottom, left } = picture.getBoundingClientRect();
  const isInWindow = bottom > 0 && right > 0 && top < innerHeight && left < innerWidth;
  return isInWindow && picture.naturalWidth > 0 && picture.checkVisibility({ opacityProperty: true });
};

export function paintHubStill(canvas: HTMLCanvasElement) {
  canvas.width = Math.ceil(innerWidth * SCALE);
  canvas.height = Math.ceil(innerHeight * SCALE);
  const sharp = new OffscreenCanvas(canvas.width, canvas.height);
  const [context, blurred] = [sharp.getContext('2d'), canvas.getContext('2d')];
  if (!context || !blurred) return;
  context.scale(SCALE, SCALE);

  // The picture of the game before may still be fading out.
  const pictures = [...document.images].filter(picture => isSeen(picture) && !picture.closest('.bg-layer:not(.on)'));
  const isBackdrop = (picture: HTMLImageElement) => picture.closest('.bg') !== null;
  drawGround(context, -1, 0);
  for (const picture of pictures.filter(isBackdrop)) drawPicture(context, picture);
  drawGround(context, 0.2 * innerHeight, 0.66 * innerHeight);
  for (const picture of pictures) if (!isBackdrop(picture)) drawPicture(context, picture);

  blurred.filter = `blur(${BLUR_PX * SCALE}px) brightness(${BRIGHTNESS})`;
  blurred.drawImage(sharp, 0, 0);
}
