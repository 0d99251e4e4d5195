/** In decimal degrees. */
export interface Coordinates {
  lat: number;
  lng: number;
}

/** Such as "33.8679° S". */
export function formatLatitude(lat: number): string {
  return `${Math.abs(lat).toFixed(4)}° ${lat >= 0 ? 'N' : 'S'}`;
}

/** Such as "151.2073° E". */
export function formatLongitude(lng: number): string {
  return `${Math.abs(lng).toFixed(4)}° ${lng >= 0 ? 'E' : 'W'}`;
}
