/** Stands in a table of routes for a screen that isn't built yet. */
export const comingScreen = () =>
  // eslint-disable-next-line @typescript-eslint/no-require-imports -- run when first opened, as every screen
  require('./ComingScreen').ComingScreen;
