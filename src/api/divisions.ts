/** The parts of the firm, by the names that its records hold. */
export const DIVISIONS = [
  { label: 'Halvoric', value: 'Halvoric' },
  { label: 'Ostrel Safety', value: 'Ostrel Safety' },
] as const;

/** Ostrel Safety has a uniform store of its own. */
export const buysUniforms = ({ homeDivision }: { homeDivision?: string | null }) =>
  homeDivision !== 'Ostrel Safety';
