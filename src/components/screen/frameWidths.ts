/** How wide the content of a screen grows on a tablet, where it stands in the middle. */
export const FRAME_WIDTHS = {
  /** For one thing to answer, such as a password. */
  narrow: 480,
  /** For texts: much longer lines are hard to read. */
  text: 800,
  /** For cards and fields side by side. */
  wide: 1100,
} as const;

export type FrameWidth = keyof typeof FRAME_WIDTHS;
