import { colors } from '@/theme/tokens';

import { Column } from '../basics/Box';
import { DestinationSketch } from './DestinationSketch';
import type { VenueMapProps } from './VenueMap';

export function VenueSketch({ position }: VenueMapProps) {
  if (!position) return <Column fill background="inputBackground" />;
  return <DestinationSketch destination={position} ownPosition={null} pinColor={colors.hvRed} />;
}
