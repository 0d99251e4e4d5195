/*
 * Shows a patient's identity, allergies, complaint and way of arrival as a list of facts that
 * can't be changed here. Short values go into `Fact`, longer texts into `Words`. Some facts are
 * shown even when empty, with a dash or a phrase, so that a gap in the record is noticed. Others,
 * such as the appearance and the marks, are left out if there is nothing to say.
 */
import type { NativeChart } from '@/api/charts/chart';
import { readAllergies } from '@/api/charts/rules/allergies';
import { formatDobLong } from '@/api/charts/rules/birthDates';
import { Column } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { useStatusInk } from '@/components/basics/useColor';

import { Fact, Facts } from './Facts';
import { RecordCard } from './RecordCard';

const ALLERGIC = '#ef4444';

/** Who the patient is and why they came. */
export function PatientCard({ chart }: { chart: NativeChart }) {
  const { patientRecord, patientAge, patientSex, allergies, generalImpression } = chart;
  const { unknownPseudonym, unknownDescriptor, identifyingMarks } = chart;
  // If nobody has described the patient, `unknownDescriptor` holds their sex.
  const appearance = unknownDescriptor === patientSex ? null : unknownDescriptor;
  const red = useStatusInk(ALLERGIC);
  const { answer } = readAllergies(allergies);
  // "Unknown" is a warning as much as "yes", since an allergy hasn't been ruled out. The color
  // follows this parsed answer, while the text shown is the stored one, trimmed.
  const isWarned = answer === 'yes' || answer === 'unknown';
  // The age is compared with null so that a baby of 0 reads "0 yr" and not a dash. With no age and
  // no sex the line reads "— / —". The pseudonym gets a row only if it differs from the current
  // name, otherwise the same name would be shown twice.
  return (
    <RecordCard title="Patient">
      <Facts>
        <Fact label="Name" value={patientRecord || '—'} />
        {unknownPseudonym && unknownPseudonym !== patientRecord ? (
          <Fact label="Arrived As" value={unknownPseudonym} />
        ) : null}
        <Fact label="MRN" value={chart.slug || '—'} />
        <Fact label="DOB" value={formatDobLong(chart.patientDob) || '—'} />
        <Fact
          label="Age / Sex"
          value={`${patientAge === null ? '—' : `${patientAge} yr`} / ${patientSex || '—'}`}
        />
        {appearance ? <Words label="Appearance" text={appearance} /> : null}
        {identifyingMarks ? <Words label="Identifying Marks" text={identifyingMarks} /> : null}
        <Fact
          label="Allergies"
          value={allergies?.trim() || 'Not documented'}
          color={isWarned ? red : 'textPrimary'}
          isLarge
        />
        <Fact label="Chief Complaint" value={chart.chiefComplaint || '—'} isLarge />
        {generalImpression ? <Words label="General Impression" text={generalImpression} /> : null}
        <Fact label="Arrival Method" value={arrivalWords(chart.arrivalMethod)} />
      </Facts>
    </RecordCard>
  );
}

/** A longer text, below its label. */
const Words = ({ label, text }: { label: string; text: string }) => (
  <Column accessible padY={9} gap={4}>
    <Text color="textSecondary">{label}</Text>
    <Text weight="medium">{text}</Text>
  </Column>
);

/** All stored arrival methods can be shown as they are, except for `field_contact`. */
function arrivalWords(arrivalMethod: string): string {
  // An empty method falls through to the dash, and "Event Staff", for example, passes unchanged.
  return arrivalMethod === 'field_contact' ? 'Field Contact' : arrivalMethod || '—';
}
