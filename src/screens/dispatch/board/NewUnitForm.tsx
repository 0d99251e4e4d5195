import { useState } from 'react';

import { createCadUnit } from '@/api/dispatch/creation';
import { FormField } from '@/components/fields/FormField';
import { useSave } from '@/components/forms/useSave';
import { useBoard } from '@/contexts/dispatch/BoardProvider';

import { Chips, FormFrame } from './FormFrame';

const UNIT_TYPES = [
  'Medical Cart - ALS',
  'Medical Cart - BLS',
  'Medical Bike Unit',
  'Field Squad - BLS',
  'Tent Squad - BLS',
  'Logistics Unit',
  'Operations',
  'Ambulance - ALS',
  'Ambulance - BLS',
  'Administrative',
  'Lifeguard',
  'Ambassador',
];

const ASSET_TYPES = ['Golf Cart', 'On Foot', 'Van', 'Bicycle', 'Other'];

const EMPTY = { unitId: '', unitType: '', assetType: '' };

interface NewUnitFormProps {
  top: number;
  onCreated: () => void;
}

export function NewUnitForm({ top, onCreated }: NewUnitFormProps) {
  const board = useBoard();
  const [values, setValues] = useState(EMPTY);
  const set = (changes: Partial<typeof EMPTY>) => setValues((held) => ({ ...held, ...changes }));
  const callSign = values.unitId.trim();
  const { save, isSending } = useSave(
    async (id) => {
      const { bubbleId } = await createCadUnit({ ...values, id, eventKey: board.eventKey });
      board.refresh();
      return bubbleId;
    },
    {
      entry: [values, setValues],
      hasChanges: false,
      draftKey: `new-unit:${board.eventKey}`,
      isNew: true,
      success: (bubbleId) => ['Unit Created', `${callSign} created. Bubble ID: ${bubbleId.slice(-6)}`],
      then: onCreated,
    },
  );

  return (
    <FormFrame
      top={top}
      label="CREATE UNIT"
      isSaving={isSending}
      missing={!(callSign && values.unitType) && 'A unit needs an ID and a type.'}
      onCreate={save}
    >
      <FormField
        label="UNIT ID"
        placeholder="e.g. R-25, Cart-7"
        autoCapitalize="characters"
        autoCorrect={false}
        value={values.unitId}
        onChangeText={(unitId) => set({ unitId })}
      />
      <Chips
        label="UNIT TYPE"
        options={UNIT_TYPES}
        value={values.unitType}
        onChoose={(unitType) => set({ unitType })}
      />
      <Chips
        label="ASSET TYPE"
        options={ASSET_TYPES}
        value={values.assetType}
        onChoose={(assetType) => set({ assetType })}
      />
    </FormFrame>
  );
}
