import { useState } from 'react';

import { createCadUnit } from '@/api/dispatch/creation';
import { FormField } from '@/components/fields/FormField';
import { useBoard } from '@/contexts/dispatch/BoardProvider';
import { orTell } from '@/contexts/dispatch/useBoardWrites';
import { showAlert } from '@/services/alert';

import { Chips, FormFrame } from './FormFrame';
import type { Fields } from './useFields';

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

export const EMPTY_UNIT = { unitId: '', unitType: '', assetType: '' };

interface NewUnitFormProps {
  top: number;
  fields: Fields<typeof EMPTY_UNIT>;
  onCreated: () => void;
}

export function NewUnitForm({ top, fields, onCreated }: NewUnitFormProps) {
  const { values, set, clear } = fields;
  const board = useBoard();
  const [isSaving, setSaving] = useState(false);
  const callSign = values.unitId.trim();

  async function create() {
    setSaving(true);
    await orTell(board, async () => {
      const { bubbleId } = await createCadUnit({
        ...values,
        id: fields.id(),
        eventKey: board.eventKey,
      });
      board.refresh();
      clear();
      onCreated();
      showAlert('Unit Created', `${callSign} created. Bubble ID: ${bubbleId.slice(-6)}`);
    });
    setSaving(false);
  }

  return (
    <FormFrame
      top={top}
      label="CREATE UNIT"
      isSaving={isSaving}
      canCreate={callSign !== '' && values.unitType !== ''}
      onCreate={create}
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
