import { useEffect, useImperativeHandle, type ReactNode, type Ref } from 'react';
import { View } from 'react-native';

/** Records to which places the app has moved its maps. */
export const camera = { animateToRegion: jest.fn(), fitToCoordinates: jest.fn() };

interface MapViewProps {
  ref?: Ref<typeof camera>;
  onMapReady?: () => void;
  children?: ReactNode;
}

export default function MapView({ ref, onMapReady, children }: MapViewProps) {
  useImperativeHandle(ref, () => camera);
  // eslint-disable-next-line react-hooks/exhaustive-deps -- a map is ready once
  useEffect(() => onMapReady?.(), []);
  return <View>{children}</View>;
}

export const Marker = View;
