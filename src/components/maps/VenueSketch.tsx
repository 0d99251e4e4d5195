import type { Coordinates } from '@/lib/places/coordinates';
import { colors } from '@/theme/tokens';

import { Column } from '../basics/Box';
import { DestinationSketch } from './DestinationSketch';

export function VenueSketch({ position }: { position: Coordinates | null }) {
  if (!position) return <Column fill background="inputBackground" />;
  return <DestinationSketch destination={position} pinColor={colors.hvRed} />;
}
