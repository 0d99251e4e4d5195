/** The style of fields for long texts. */
export const TALL = { height: 200 };
