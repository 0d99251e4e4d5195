/** The least contrast of texts and icons with their background. */
export const TEXT_CONTRAST = 4.5;
export const ICON_CONTRAST = 3;

type Rgb = [red: number, green: number, blue: number];

const WHITE: Rgb = [255, 255, 255];
const BLACK: Rgb = [0, 0, 0];
/** An icon often stands on a see-through disc of its own color, which takes a little of the contrast. */
const OWN_TINT = 0x33 / 255;
const STEP = 0.04;

const derived = new Map<string, string>();

/** The color itself where it reads well on all these grounds, and else as much lighter or darker as that takes. */
export function readableInk(color: string, grounds: readonly string[], contrast: number): string {
  const key = [color, contrast, ...grounds].join();
  let ink = derived.get(key);
  if (!ink) {
    ink = derive(color, grounds, contrast);
    derived.set(key, ink);
  }
  return ink;
}

/** The color of words on a full color: the wanted one, unless that is hard to read. */
export function inkOn(ground: string, wanted: string): `#${string}` {
  if (contrastBetween(ground, wanted) >= TEXT_CONTRAST) return wanted as `#${string}`;
  return contrastBetween(ground, '#FFFFFF') > contrastBetween(ground, '#000000') ? '#FFFFFF' : '#000000';
}

/** From 1 for the same color to 21 for black on white. */
export function contrastBetween(a: string, b: string): number {
  return contrastOf(toRgb(a), toRgb(b));
}

function derive(color: string, groundColors: readonly string[], contrast: number): string {
  const start = toRgb(color);
  const grounds = groundColors.map(toRgb).flatMap((ground) => [ground, mix(ground, start, OWN_TINT)]);
  const reads = (ink: Rgb) => grounds.every((ground) => contrastOf(ink, ground) >= contrast);
  if (reads(start)) return color;
  const isDark = grounds.every((ground) => contrastOf(ground, WHITE) > contrastOf(ground, BLACK));
  for (let part = STEP; part < 1; part += STEP) {
    const ink = mix(start, isDark ? WHITE : BLACK, part);
    if (reads(ink)) return toHex(ink);
  }
  return toHex(isDark ? WHITE : BLACK);
}

function contrastOf(a: Rgb, b: Rgb): number {
  const [darker, lighter] = [luminance(a), luminance(b)].sort((one, other) => one - other);
  return (lighter! + 0.05) / (darker! + 0.05);
}

function luminance(rgb: Rgb): number {
  const [red, green, blue] = rgb.map((value) => {
    const part = value / 255;
    return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
  }) as Rgb;
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

function mix(from: Rgb, to: Rgb, part: number): Rgb {
  return from.map((value, index) => value + (to[index]! - value) * part) as Rgb;
}

/** Reads a color's red, green and blue. Its opacity is ignored. */
function toRgb(color: string): Rgb {
  const digits = color.slice(1);
  const long = digits.length < 6 ? digits.replace(/./g, '$&$&') : digits;
  return [0, 2, 4].map((start) => parseInt(long.slice(start, start + 2), 16)) as Rgb;
}

function toHex(rgb: Rgb): string {
  return `#${rgb.map((value) => Math.round(value).toString(16).padStart(2, '0')).join('')}`;
}
