/** Opens a new tab, since a browser can't lay one page over another. */
export { openBeside as openOver } from './openBeside';
