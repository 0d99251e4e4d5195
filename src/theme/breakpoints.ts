/** Window widths in layout points. */
export const BREAKPOINTS = { TABLET_MIN: 768 } as const;
