/** Browsers have no system map, so a drawing takes its place. */
export { VenueSketch as VenueMap } from './VenueSketch';
