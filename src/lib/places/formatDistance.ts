const METRES_IN_A_MILE = 1_609.34;
const FEET_IN_A_METRE = 3.28084;

/** "330 ft", from a mile on "3.1 mi". */
export function formatDistance(metres: number): string {
  if (metres >= METRES_IN_A_MILE) return `${(metres / METRES_IN_A_MILE).toFixed(1)} mi`;
  return `${Math.round((metres * FEET_IN_A_METRE) / 10) * 10} ft`;
}
