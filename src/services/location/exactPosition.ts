import type { LocationPermissionResponse } from 'expo-location';

/** Whether the app gets the exact position. An approximate one also counts as granted, but may be two kilometers off. */
export const isExact = ({ granted, android, ios }: LocationPermissionResponse): boolean =>
  granted && android?.accuracy !== 'coarse' && ios?.accuracy !== 'reduced';
