import { BODY_WIDTH } from './bodyRegions';

type Point = readonly [x: number, y: number];

/** The body's outline from the neck down one side to between the feet. The other side is its mirror image. */
const SIDE: readonly Point[] = [
  [113, 52],
  [114, 70],
  [134, 77],
  [153, 80],
  [164, 94],
  [167, 120],
  [170, 148],
  [169, 176],
  [168, 196],
  [172, 210],
  [168, 226],
  [156, 230],
  [144, 224],
  [143, 204],
  [143, 176],
  [141, 148],
  [138, 122],
  [134, 108],
  [131, 130],
  [128, 152],
  [129, 176],
  [130, 204],
  [129, 236],
  [128, 260],
  [127, 290],
  [124, 320],
  [129, 340],
  [124, 350],
  [106, 350],
  [103, 338],
  [103, 300],
  [102, 258],
  [101, 204],
];

const mirrored = SIDE.map(([x, y]): Point => [BODY_WIDTH - x, y]).reverse();

/** An SVG path of a smooth, closed line through the points. */
function curveThrough(points: readonly Point[]): string {
  const at = (index: number) => points[(index + points.length) % points.length]!;
  const curves = points.map((from, index) => {
    const [before, to, after] = [at(index - 1), at(index + 1), at(index + 2)];
    const first = [from[0] + (to[0] - before[0]) / 6, from[1] + (to[1] - before[1]) / 6];
    const second = [to[0] - (after[0] - from[0]) / 6, to[1] - (after[1] - from[1]) / 6];
    return `C${[...first, ...second, ...to].map((place) => place.toFixed(1)).join(' ')}`;
  });
  return `M${points[0]!.join(' ')}${curves.join('')}Z`;
}

export const BODY_PATH = curveThrough([...SIDE, ...mirrored]);
