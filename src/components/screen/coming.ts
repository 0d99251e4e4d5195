import { ComingScreen } from './ComingScreen';

/** Stands in a table of routes for a screen that isn't built yet; menus leave out what leads there. */
export const coming = () => ComingScreen;
