// Draws the sign-in's QR code.

const WIDTH_PX = 264;
const MARGIN_MODULES = 2;
const [DARK, LIGHT] = ['#0a0a0f', '#ffffff'];

/** As a vector picture, so that it stays sharp at any zoom. */
export async function qrDataUrlOf(text: string): Promise<string> {
  const { default: qrcode } = await import('qrcode-generator');
  // Type 0 lets the library pick the smallest code that holds the text.
  const code = qrcode(0, 'M');
  code.addData(text);
  code.make();
  const places = [...Array(code.getModuleCount()).keys()];
  // Each dark module becomes a closed square of one unit: x=3, y=0 gives `M3 0h1v1h-1z`.
  const squares = places.flatMap(y => places.filter(x => code.isDark(y, x)).map(x => `M${x} ${y}h1v1h-1z`));
  // The margin counts on both sides, so 21 modules make a view box of 25.
  const side = places.length + 2 * MARGIN_MODULES;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${WIDTH_PX}" height="${WIDTH_PX}" viewBox="0 0 ${side} ${side}" shape-rendering="crispEdges">
<rect width="${side}" height="${side}" fill="${LIGHT}"/>
<path transform="translate(${MARGIN_MODULES} ${MARGIN_MODULES})" fill="${DARK}" d="${squares.join('')}"/></svg>`;
  return `data:image/svg+xml;base64,${Buffer.from(svg).toString('base64')}`;
}
