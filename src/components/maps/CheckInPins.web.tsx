/** Browsers have no system map, so a drawing takes its place. */
export { CheckInSketch as CheckInPins } from './CheckInSketch';
