/** A point of a signature, in screen points from the top left of the pad. */
export interface Point {
  x: number;
  y: number;
}

export type Stroke = readonly Point[];

/** Points closer together than this come from a trembling hand and are left out. */
const MIN_STEP = 2;
/** Lines of this length look like a curve. */
const SMOOTH_STEP = 4;

/** A stroke begins as a dot: a single point would not show. */
export function startStroke(point: Point): Stroke {
  return [point, { x: point.x + 0.1, y: point.y }];
}

export function extendStroke(stroke: Stroke, point: Point): Stroke {
  const last = stroke.at(-1);
  return last && distance(last, point) < MIN_STEP ? stroke : [...stroke, point];
}

/** Rounds the corners that a fast finger leaves. */
export function smoothStroke(stroke: Stroke): Stroke {
  const smooth = stroke.slice(0, 1);
  for (const [index, corner] of stroke.entries()) {
    const next = stroke[index + 1];
    const from = smooth.at(-1);
    if (index === 0 || !next || !from) continue;
    const to = { x: (corner.x + next.x) / 2, y: (corner.y + next.y) / 2 };
    const steps = Math.ceil((distance(from, corner) + distance(corner, to)) / SMOOTH_STEP);
    for (let step = 1; step <= steps; step++) smooth.push(pointOfCurve(from, corner, to, step / steps));
  }
  return stroke.length > 1 ? [...smooth, ...stroke.slice(-1)] : smooth;
}

function pointOfCurve(from: Point, corner: Point, to: Point, part: number): Point {
  const along = (a: number, b: number, c: number) =>
    (1 - part) ** 2 * a + 2 * part * (1 - part) * b + part ** 2 * c;
  return { x: along(from.x, corner.x, to.x), y: along(from.y, corner.y, to.y) };
}

function distance(a: Point, b: Point): number {
  return Math.hypot(a.x - b.x, a.y - b.y);
}

/** Such as "M 10.0 20.0 L 10.3 20.8". */
export function strokeToPath(stroke: Stroke): string {
  const places = stroke.map(({ x, y }) => `${x.toFixed(1)} ${y.toFixed(1)}`);
  return places.length > 0 ? `M ${places.join(' L ')}` : '';
}

/** The strokes of a stored signature: path texts one after the other, or a JSON list of them. */
export function readSignaturePaths(text: string): string[] {
  if (text.startsWith('M')) return text.split(/\s(?=M)/).filter(Boolean);
  if (!text.startsWith('[')) return [];
  try {
    const paths: unknown[] = JSON.parse(text);
    return paths.filter((path) => typeof path === 'string');
  } catch {
    return [];
  }
}
