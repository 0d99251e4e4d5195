/** Browsers have no map of the system's. */
export { CheckInSketch as CheckInPins } from './CheckInSketch';
