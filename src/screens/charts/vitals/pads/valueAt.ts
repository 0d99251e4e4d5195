interface Scale {
  min: number;
  max: number;
  snapToInt: boolean;
}

/** The value under a finger, whose place is given as a part of the scale's width. */
export function valueAt(part: number, { min, max, snapToInt }: Scale): number {
  const value = min + Math.min(Math.max(part, 0), 1) * (max - min);
  return snapToInt ? Math.round(value) : Math.round(value * 10) / 10;
}
