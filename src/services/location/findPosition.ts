/** Where the phone is now. */
export { getCurrentPositionAsync as findPosition } from 'expo-location';
