/** How wide the content of a screen grows on a tablet, where it stands in the middle. */
export const FRAME_WIDTHS = {
  /** One thing to answer, such as a password. */
  narrow: 480,
  /** Lines much longer than this are hard to read. */
  text: 800,
  /** Cards and fields side by side. */
  wide: 1100,
} as const;

export type FrameWidth = keyof typeof FRAME_WIDTHS;
