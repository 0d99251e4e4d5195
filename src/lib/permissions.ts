export type PermissionState = 'granted' | 'denied' | 'undetermined';

/** What the app may ask of the device. */
export interface Permissions {
  notifications: PermissionState;
  /** The position while the app is in use. */
  location: PermissionState;
  locationBackground: PermissionState;
  camera: PermissionState;
  microphone: PermissionState;
  photoLibrary: PermissionState;
}
