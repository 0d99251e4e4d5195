export { getCurrentPositionAsync as findPosition } from 'expo-location';
