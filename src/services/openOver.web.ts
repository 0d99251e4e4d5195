/** Nothing lies over a page: it gets a tab of its own. */
export { openBeside as openOver } from './openBeside';
