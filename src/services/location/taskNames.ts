/** Phones keep running tasks under these names from one version of the app to the next. */
export const LOCATION_TASK = 'sentrova-bg-location';
export const ARRIVAL_TASK = 'sentrova-checkin-geofence';
