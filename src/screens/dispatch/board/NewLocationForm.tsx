import { useState } from 'react';

import {
  createIncidentLocation,
  isLatitude,
  isLongitude,
  parseCoordinateInput,
} from '@/api/dispatch/creation';
import { Column, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { FormField } from '@/components/fields/FormField';
import { useSave } from '@/components/forms/useSave';
import { useBoard } from '@/contexts/dispatch/BoardProvider';
import { colors } from '@/theme/tokens';

import { ActionButton } from './ActionButton';
import { FormFrame } from './FormFrame';
import { locate } from './locate';

const EMPTY = { name: '', zoneGrid: '', description: '', latitude: '', longitude: '' };

interface NewLocationFormProps {
  top: number;
  onCreated: () => void;
}

export function NewLocationForm({ top, onCreated }: NewLocationFormProps) {
  const board = useBoard();
  const [values, setValues] = useState(EMPTY);
  const set = (changes: Partial<typeof EMPTY>) => setValues((held) => ({ ...held, ...changes }));
  const name = values.name.trim();
  const lat = parseCoordinateInput(values.latitude);
  const lng = parseCoordinateInput(values.longitude);

  const { save, isSending } = useSave(
    async (id) => {
      if (!isLatitude(lat) || !isLongitude(lng)) return false;
      await createIncidentLocation({ ...values, lat, lng, id, eventKey: board.eventKey });
      board.refresh();
      return true;
    },
    {
      entry: [values, setValues],
      hasChanges: false,
      draftKey: `new-location:${board.eventKey}`,
      isNew: true,
      success: () => ['Location Created', `"${name}" added.`],
      then: onCreated,
    },
  );

  return (
    <FormFrame
      top={top}
      label="CREATE LOCATION"
      isSaving={isSending}
      missing={!(name && isLatitude(lat) && isLongitude(lng)) && 'A location needs a name and coordinates.'}
      onCreate={save}
    >
      <FormField
        label="LOCATION NAME"
        placeholder="e.g. Main Stage Left"
        value={values.name}
        onChangeText={(text) => set({ name: text })}
      />
      <Column gap="sm">
        <Text size="label" weight="semiBold">
          GPS COORDINATES
        </Text>
        <PositionButton onFound={set} />
        {lat !== null && lng !== null && (
          <Text color="success" align="center">{`${lat.toFixed(6)}, ${lng.toFixed(6)}`}</Text>
        )}
      </Column>
      <Row gap="md" align="start">
        <Column fill>
          <FormField
            label="LATITUDE"
            placeholder="0.000000"
            keyboardType="numbers-and-punctuation"
            value={values.latitude}
            onChangeText={(latitude) => set({ latitude })}
            error={values.latitude.trim() && !isLatitude(lat) ? 'From -90 to 90' : undefined}
          />
        </Column>
        <Column fill>
          <FormField
            label="LONGITUDE"
            placeholder="0.000000"
            keyboardType="numbers-and-punctuation"
            value={values.longitude}
            onChangeText={(longitude) => set({ longitude })}
            error={values.longitude.trim() && !isLongitude(lng) ? 'From -180 to 180' : undefined}
          />
        </Column>
      </Row>
      <FormField
        label="ZONE / GRID"
        placeholder="Optional"
        value={values.zoneGrid}
        onChangeText={(zoneGrid) => set({ zoneGrid })}
      />
      <FormField
        label="DESCRIPTION"
        placeholder="Optional"
        value={values.description}
        onChangeText={(description) => set({ description })}
      />
    </FormFrame>
  );
}

function PositionButton({ onFound }: { onFound: (place: { latitude: string; longitude: string }) => void }) {
  const [isLocating, setLocating] = useState(false);

  async function find() {
    setLocating(true);
    const fix = await locate();
    if (fix) onFound({ latitude: fix.latitude.toFixed(6), longitude: fix.longitude.toFixed(6) });
    setLocating(false);
  }

  return (
    <ActionButton
      icon="navigate-outline"
      color={colors.hvBlue}
      label={isLocating ? 'Getting location...' : 'Use My Location'}
      busy={isLocating}
      onPress={find}
    />
  );
}
