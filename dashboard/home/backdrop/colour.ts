// Colours by hue, saturation and lightness.

/** Components from 0 to 255; hue in degrees, the others from 0 to 1. A grey has hue 0. */
export function rgbToHsl(red: number, green: number, blue: number): [hue: number, saturation: number, light: number] {
  const [r, g, b] = [red / 255, green / 255, blue / 255];
  const most = Math.max(r, g, b);
  const least = Math.min(r, g, b);
  const span = most - least;
  const light = (most + least) / 2;
  // Leaves before the divisions below: black and white would make the saturation 0 / 0.
  if (span === 0) return [0, 0, light];
  const saturation = span / (1 - Math.abs(2 * light - 1));
  // Adding 6 keeps hues just below red positive: (255, 0, 128) gives about 5.5, so 330 degrees.
  const sixth = most === r ? ((g - b) / span + 6) % 6 : most === g ? (b - r) / span + 2 : (r - g) / span + 4;
  return [sixth * 60, saturation, light];
}

export function hslToHex(hue: number, saturation: number, light: number): string {
  const strength = saturation * Math.min(light, 1 - light);
  const component = (offset: number) => {
    // Wraps a hue outside the circle: -30 becomes 330, which is place 11.
    const place = (offset + (((hue % 360) + 360) % 360) / 30) % 12;
    // With hue 0, saturation 0.35 and light 0.22, red gets 0.297 and the others 0.143: #4c2424.
    const value = light - strength * Math.max(-1, Math.min(place - 3, 9 - place, 1));
    return Math.round(value * 255)
      .toString(16)
      .padStart(2, '0');
  };
  return `#${component(0)}${component(8)}${component(4)}`;
}
