/** Browsers have no system map, so a drawing takes its place. */
export { DestinationSketch as DestinationMap } from './DestinationSketch';
