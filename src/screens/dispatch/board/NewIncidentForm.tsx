import { useState } from 'react';

import { createIncident } from '@/api/dispatch/creation';
import { Column } from '@/components/basics/Box';
import { FormField } from '@/components/fields/FormField';
import { useSave } from '@/components/forms/useSave';
import { useBoard, useOnBoard } from '@/contexts/dispatch/BoardProvider';
import { useDispatcher } from '@/contexts/dispatch/useDispatcher';
import { showAlert } from '@/services/alert';

import { Chips, FormFrame, Suggestions } from './FormFrame';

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

const EMPTY = { callType: '', location: '', source: '', details: '' };

interface NewIncidentFormProps {
  top: number;
  onCreated: (incidentId: string) => void;
}

/** What was typed stays in the form while the dispatcher goes back to the board. */
export function NewIncidentForm({ top, onCreated }: NewIncidentFormProps) {
  const board = useBoard();
  const locations = useOnBoard((state) => state.locations);
  const dispatcher = useDispatcher();
  const [values, setValues] = useState(EMPTY);
  const set = (changes: Partial<typeof EMPTY>) => setValues((held) => ({ ...held, ...changes }));
  const { save, isSending } = useSave(
    async (id) => {
      const form = { ...values, ...dispatcher, id, eventKey: board.eventKey };
      const { incident, isLogged } = await createIncident(form, locations);
      board.takeIncident(incident);
      if (!isLogged) {
        showAlert('Incident created with warning', 'Incident history entry could not be recorded.');
      }
      return incident.id;
    },
    {
      entry: [values, setValues],
      hasChanges: false,
      draftKey: `new-incident:${board.eventKey}`,
      isNew: true,
      then: onCreated,
    },
  );

  return (
    <FormFrame
      top={top}
      label="CREATE INCIDENT"
      isSaving={isSending}
      missing={!(values.callType.trim() && values.location.trim()) && 'A call needs a type and a location.'}
      onCreate={save}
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
