/** Browsers have no map of the system's. */
export { VenueSketch as VenueMap } from './VenueSketch';
