/** Browsers have no map of the system's. */
export { DestinationSketch as DestinationMap } from './DestinationSketch';
