import { Image } from 'expo-image';
import { StyleSheet } from 'react-native';

/** The beginning of a film on this device, filling its place. */
export function FilmFrame({ uri }: { uri: string }) {
  return <Image source={{ uri }} contentFit="cover" style={StyleSheet.absoluteFill} />;
}
