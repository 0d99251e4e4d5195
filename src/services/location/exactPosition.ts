import type { LocationPermissionResponse } from 'expo-location';

/** Whoever allows only their approximate position may stand two kilometres off, and counts as having allowed it. */
export const isExact = ({ granted, android, ios }: LocationPermissionResponse): boolean =>
  granted && android?.accuracy !== 'coarse' && ios?.accuracy !== 'reduced';
