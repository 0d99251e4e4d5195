/** Of the fields for long texts. */
export const TALL = { height: 200 };
