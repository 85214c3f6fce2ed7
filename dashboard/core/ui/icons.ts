// The page's line icons: drawn once in icons.svg, shown by name.

const SVG = 'http://www.w3.org/2000/svg';

/** For example `icon('play')`; it takes its size from the text beside it and its colour too. */
export function icon(name: string): SVGSVGElement {
  const picture = document.createElementNS(SVG, 'svg');
  picture.setAttribute('class', 'icon');
  picture.setAttribute('aria-hidden', 'true');
  const shape = document.createElementNS(SVG, 'use');
  shape.setAttribute('href', `#icon-${name}`);
  picture.append(shape);
  return picture;
}
