/*
 * First step of a flag-down: shows the position on a map, or why there is none yet, and lists who
 * reports, where and when. The parent takes the position and passes it in. Confirming is possible
 * only once it is known, so the next step can count on having one.
 */
import { useState } from 'react';
import { View } from 'react-native';

import { Spinner } from '@/components/basics/Spinner';
import type { FlagdownContext } from '@/contexts/crew/useFlagdownContext';
import type { Coordinates } from '@/lib/places/coordinates';
import { formatTime24 } from '@/lib/time/time24';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { VenueMap } from '@/components/maps/VenueMap';
import { Remark } from '@/components/states/Remark';

import type { PositionFix } from './usePositionFix';

interface ConfirmStepProps {
  context: FlagdownContext;
  fix: PositionFix;
  onConfirm: () => void;
}

/**
 * Five decimals are about a metre of latitude: 40 and -74 become "40.00000, -74.00000". The
 * arrival step uses this too, so both steps show a position alike.
 */
export const formatPosition = ({ lat, lng }: Coordinates) => `${lat.toFixed(5)}, ${lng.toFixed(5)}`;

/** Shows where the patient is, and which unit or tent reports them. */
export function ConfirmStep({
  context,
  fix: { position, isApproximate, error },
  onConfirm,
}: ConfirmStepProps) {
  // Kept in state so that the time stands still while the step is rendered again. Coming back from
  // the arrival step mounts this one anew and takes a new time.
  const [openedAt] = useState(() => new Date());
  // A missing or empty name ends up as a dash in the row below.
  const actor = context.kind === 'field' ? context.unitIdSearchable : context.facilityName;
  // Without a position, `error` decides what the box says: the reason if there is one, and
  // otherwise a spinner with the waiting text.
  return (
    <Column gap="md">
      <View style={{ height: 220, borderRadius: 12, overflow: 'hidden' }}>
        {position ? (
          <VenueMap position={position} title="Flag Down" />
        ) : (
          <Column fill center gap="sm" pad="md" background="card">
            {!error && <Spinner color="#FFFFFF" />}
            <Text align="center">{error ?? 'Waiting for GPS…'}</Text>
          </Column>
        )}
      </View>
      {isApproximate && (
        <Remark icon="warning" color="alert">
          Your position is only approximate and may be more than a mile off. Tell dispatch where you are.
        </Remark>
      )}
      <Column gap="sm">
        <MetaRow label="Acting as" value={actor || '—'} />
        <MetaRow label="Location" value={position ? formatPosition(position) : '—'} />
        <MetaRow label="Time" value={formatTime24(openedAt)} />
      </Column>
      <Button icon="flag" label="Confirm Flag Down" disabled={!position} onPress={onConfirm} />
    </Column>
  );
}

function MetaRow({ label, value }: { label: string; value: string }) {
  return (
    <Row gap="md" justify="between">
      <Text color="textQuiet">{label}</Text>
      <Text shrink weight="semiBold" numberOfLines={1}>
        {value}
      </Text>
    </Row>
  );
}
