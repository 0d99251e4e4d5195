/** Text sizes by what they are for. */
export const textSizes = {
  tiny: 11,
  caption: 12,
  note: 13,
  label: 14,
  body: 15,
  action: 17,
  heading: 18,
  title: 20,
  headline: 22,
  hero: 28,
} as const;

export type TextSize = keyof typeof textSizes;

/** The line height for texts of several lines. */
export const lineHeight = (fontSize: number) => Math.round(fontSize * 1.35);
