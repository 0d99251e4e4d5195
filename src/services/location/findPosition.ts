export {
  getCurrentPositionAsync as findPosition,
  requestForegroundPermissionsAsync as askForPosition,
} from 'expo-location';
