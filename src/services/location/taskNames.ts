/** These names must stay: when the app is updated, phones keep running its tasks under them. */
export const LOCATION_TASK = 'sentrova-bg-location';
export const ARRIVAL_TASK = 'sentrova-checkin-geofence';
