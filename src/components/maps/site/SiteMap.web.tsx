/** Browsers have no system map, so a drawing takes its place. */
export { SiteSketch as SiteMap } from './SiteSketch';
