/*
 * Renders the disposition fields for a patient who died, holding no state of its own: each input
 * shows a value from entry and reports an edit through change as a patch naming just the edited
 * field.
 */
import { PARTIES } from '@/api/charts/rules/closeOut';
import { FormField } from '@/components/fields/FormField';

import { DispositionDateTimeField } from '../DispositionDateTimeField';
import type { DispositionFormProps } from './formProps';
import { PartiesNotified } from './PartiesNotified';

/**
 * The parties offered are the DECEASED list, while the picks go into the same
 * entry.partiesNotified that the eloped form uses.
 */
export function DeceasedForm({ entry, change, eventTimeZone, now }: DispositionFormProps) {
  return (
    <>
      <DispositionDateTimeField
        valueUtc={entry.at}
        timeZone={eventTimeZone}
        now={now}
        dateLabel="Date of Death"
        timeLabel="Time of Death"
        timeModalTitle="Time of Death"
        futureWarning="Time of death cannot be in the future"
        onChange={(at) => change({ at })}
      />
      <FormField
        multiline
        label="Narrative"
        placeholder="Document the circumstances, resuscitation efforts, and pronouncement..."
        value={entry.narrative}
        onChangeText={(narrative) => change({ narrative })}
      />
      <PartiesNotified parties={PARTIES.DECEASED} entry={entry} change={change} />
    </>
  );
}
