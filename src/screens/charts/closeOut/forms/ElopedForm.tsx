/*
 * Renders the disposition fields for a patient who left without being discharged: when they were
 * last seen, their mental status then, a narrative and who was told. Values come from entry and
 * each edit goes back through change as a patch for one field, so nothing is kept locally.
 */
import { MENTAL_STATUSES, PARTIES } from '@/api/charts/rules/closeOut';
import { Row } from '@/components/basics/Box';
import { ChoiceChip } from '@/components/fields/ChipSelect';
import { FieldFrame } from '@/components/fields/FieldFrame';
import { FormField } from '@/components/fields/FormField';

import { DispositionDateTimeField } from '../DispositionDateTimeField';
import type { DispositionFormProps } from './formProps';
import { PartiesNotified } from './PartiesNotified';

/**
 * Shared by the visible frame label and the radiogroup's aria-label, so that sighted and screen
 * reader users get the same wording.
 */
const MENTAL_STATUS = 'Last Known Mental Status';

/**
 * Mental status is a single choice: pressing a chip overwrites lastSeenStatus with its key, and
 * pressing the chosen chip again writes the same key rather than clearing it. Until a key matches,
 * no chip is shown as chosen.
 */
export function ElopedForm({ entry, change, eventTimeZone, now }: DispositionFormProps) {
  return (
    <>
      <DispositionDateTimeField
        valueUtc={entry.at}
        timeZone={eventTimeZone}
        now={now}
        dateLabel="Date Last Seen"
        timeLabel="Time Last Seen"
        timeModalTitle="Time Last Seen"
        futureWarning="Time last seen cannot be in the future"
        onChange={(at) => change({ at })}
      />
      <FieldFrame label={MENTAL_STATUS}>
        <Row wrap gap="sm" role="radiogroup" aria-label={MENTAL_STATUS}>
          {MENTAL_STATUSES.map(({ key, label }) => (
            <ChoiceChip
              key={key}
              label={label}
              color="primary"
              isChosen={key === entry.lastSeenStatus}
              onPress={() => change({ lastSeenStatus: key })}
            />
          ))}
        </Row>
      </FieldFrame>
      <FormField
        multiline
        label="Narrative"
        placeholder="Document the circumstances of the patient eloping..."
        value={entry.narrative}
        onChangeText={(narrative) => change({ narrative })}
      />
      <PartiesNotified parties={PARTIES.ELOPED} entry={entry} change={change} />
    </>
  );
}
