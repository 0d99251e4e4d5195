import { useNavigation } from '@react-navigation/native';
import { memo, useState } from 'react';
import { View } from 'react-native';

import type { EventFacts } from '@/api/events/facts';
import { Column, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { LocationNotSet } from '@/components/maps/LocationNotSet';
import { NavigationSheet } from '@/components/maps/NavigationSheet';
import { VenueMap } from '@/components/maps/VenueMap';
import { useAuth } from '@/contexts/session/AuthProvider';
import { searchInMaps } from '@/services/device/mapSearch';

const MAP_HEIGHT = 140;

/** Where the event is, and the way there. */
export const VenueCard = memo(function VenueCard({ event }: { event: EventFacts }) {
  const { navigate } = useNavigation();
  const mayEdit = useAuth().userProfile?.scheduling;
  const [isLeading, setLeading] = useState(false);
  const { venueId, venueName, venueAddress: address, venuePin: position } = event;
  return (
    <Card pad={0} gap={0} style={{ overflow: 'hidden' }}>
      <View style={{ height: MAP_HEIGHT }}>
        <VenueMap position={position} title={venueName || 'Venue'} />
        {!position && <LocationNotSet />}
      </View>
      <Row wrap justify="between" padX="md" padY="sm" style={{ columnGap: 12 }}>
        <Column gap={2} style={{ flexGrow: 1, flexShrink: 1, flexBasis: 150 }}>
          <Text weight="semiBold">{venueName || 'Venue TBD'}</Text>
          {address ? (
            <Text size="label" color="textSecondary" numberOfLines={2}>
              {address}
            </Text>
          ) : null}
        </Column>
        <Row gap="md">
          <TextButton
            label="Directions"
            disabled={!position && !address}
            onPress={() => (position ? setLeading(true) : void searchInMaps(address!))}
          />
          {venueId && mayEdit && (
            <TextButton label="Edit" onPress={() => navigate('VenueEdit', { venueId })} />
          )}
        </Row>
      </Row>
      {position && (
        <NavigationSheet
          visible={isLeading}
          onClose={() => setLeading(false)}
          label="VENUE"
          title={venueName || 'Venue'}
          subtitle={address}
          location={position}
        />
      )}
    </Card>
  );
});
