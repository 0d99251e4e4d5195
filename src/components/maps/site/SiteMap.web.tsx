/** Browsers have no map of the system's. */
export { SiteSketch as SiteMap } from './SiteSketch';
