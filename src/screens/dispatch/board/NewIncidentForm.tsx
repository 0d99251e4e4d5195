import { useState } from 'react';

import { createIncident } from '@/api/dispatch/creation';
import { Column } from '@/components/basics/Box';
import { FormField } from '@/components/fields/FormField';
import { useBoard, useOnBoard } from '@/contexts/dispatch/BoardProvider';
import { orTell } from '@/contexts/dispatch/useBoardWrites';
import { useDispatcher } from '@/contexts/dispatch/useDispatcher';
import { showAlert } from '@/services/alert';

import { Chips, FormFrame, Suggestions } from './FormFrame';
import type { Fields } from './useFields';

const CALL_TYPES = [
  'ALTMEN',
  'INTOX',
  'INJURY',
  'CARDIAC',
  'SEIZURE',
  'SYNCOPE',
  'DIFFBR',
  'ASTHMA',
  'HEAT',
  'ALLERGY',
  'ARREST',
  'TRAUMA',
  'SICK',
  'FLAG',
  'TX SEATED',
  'TX SUPINE',
  'OTHER',
];

const SOURCES = [
  'Patient (Walk-In)',
  'Patient (Flag-Down)',
  'Security',
  'Production',
  'Vendor',
  'Guest Services',
  'Law Enforcement',
  'Self-Response',
  'Tent Request',
  'Other',
  'App-Reported',
];

export const EMPTY_INCIDENT = { callType: '', location: '', source: '', details: '' };

interface NewIncidentFormProps {
  top: number;
  fields: Fields<typeof EMPTY_INCIDENT>;
  onCreated: (incidentId: string) => void;
}

export function NewIncidentForm({ top, fields, onCreated }: NewIncidentFormProps) {
  const { values, set, clear } = fields;
  const board = useBoard();
  const locations = useOnBoard((state) => state.locations);
  const dispatcher = useDispatcher();
  const [isSaving, setSaving] = useState(false);

  async function create() {
    setSaving(true);
    await orTell(board, async () => {
      const form = { ...values, ...dispatcher, id: fields.id(), eventKey: board.eventKey };
      const { incident, isLogged } = await createIncident(form, locations);
      board.takeIncident(incident);
      if (!isLogged) {
        showAlert('Incident created with warning', 'Incident history entry could not be recorded.');
      }
      clear();
      onCreated(incident.id);
    });
    setSaving(false);
  }

  return (
    <FormFrame
      top={top}
      label="CREATE INCIDENT"
      isSaving={isSaving}
      canCreate={values.callType.trim() !== '' && values.location.trim() !== ''}
      onCreate={create}
    >
      <Column gap="sm">
        <FormField
          label="CALL TYPE"
          placeholder="e.g. ALTMEN"
          autoCapitalize="characters"
          autoCorrect={false}
          value={values.callType}
          onChangeText={(text) => set({ callType: text.toUpperCase() })}
        />
        <Suggestions options={CALL_TYPES} text={values.callType} onChoose={(callType) => set({ callType })} />
        <Chips
          accessibilityLabel="Call types"
          options={CALL_TYPES}
          value={values.callType}
          onChoose={(callType) => set({ callType })}
        />
      </Column>
      <Column gap="sm">
        <FormField
          label="LOCATION"
          placeholder="Location..."
          value={values.location}
          onChangeText={(location) => set({ location })}
        />
        <Suggestions
          options={locations.map(({ name }) => name)}
          text={values.location}
          onChoose={(location) => set({ location })}
        />
      </Column>
      <Chips label="SOURCE" options={SOURCES} value={values.source} onChoose={(source) => set({ source })} />
      <FormField
        label="DETAILS"
        placeholder="Symptoms, age, description..."
        multiline
        value={values.details}
        onChangeText={(details) => set({ details })}
        style={{ minHeight: 80 }}
      />
    </FormFrame>
  );
}
