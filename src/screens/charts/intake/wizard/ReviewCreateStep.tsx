import type { ReactNode } from 'react';
import { useWindowDimensions } from 'react-native';

import { Card } from '@/components/basics/Card';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { formatDay } from '@/lib/time/days';
import { allergiesOf } from '@/api/charts/rules/allergies';
import {
  INTAKE_LEVELS,
  intakeAge,
  missingItems,
  triageOf,
  type IntakeWizardData,
} from '@/api/charts/rules/intakeForm';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { IconDisc } from '@/components/basics/IconDisc';
import { Text } from '@/components/basics/Text';
import { useColor, type ColorValue } from '@/components/basics/useColor';
import { TriageChoice } from '@/components/charts/TriageChoice';
import { Columns } from '@/components/screen/Columns';
import { StepPanel } from '@/components/steps/StepPanel';
import { tint } from '@/theme/tint';
import { colors } from '@/theme/tokens';

interface ReviewCreateStepProps {
  data: IntakeWizardData;
  onUpdate: (changes: Partial<IntakeWizardData>) => void;
  eventName: string | undefined;
  /** When a patient was treated who is charted afterwards. Empty for others. */
  seenAt: string;
}

/** What was entered, before the chart is made of it. */
export function ReviewCreateStep({ data, onUpdate, eventName, seenAt }: ReviewCreateStepProps) {
  const missing = missingItems(data);
  const name = shownName(data);
  return (
    <StepPanel>
      <PatientHeader data={data} name={name} />
      <SummaryCard title="Triage Level">
        <TriageChoice
          levels={INTAKE_LEVELS}
          value={triageOf(data)}
          onChoose={(triageLevel) => onUpdate({ triageLevel })}
        />
      </SummaryCard>
      {missing.length > 0 && <MissingCard items={missing} />}
      <Columns width="text" least={300} most={2}>
        <SummaryCard title="Contact & Arrival">
          <SummaryRow label="Contact Point" value={contactPointOf(data)} />
          {data.arrivalMethod === 'Halvoric Unit' && data.linkedUnitName !== '' && (
            <SummaryRow label="Transport Unit" value={data.linkedUnitName} />
          )}
          <SummaryRow label="Event" value={eventName || 'Not Yet Assigned'} />
          {seenAt !== '' && <SummaryRow label="Seen" value={seenAt} />}
        </SummaryCard>
        <SummaryCard title="Assessment">
          <SummaryRow label="Chief Complaint" value={data.chiefComplaint || 'Not specified'} />
          <SummaryRow label="Alert & Oriented" {...answerOf(data.isAlert)} />
          <SummaryRow label="Decisional Capacity" {...answerOf(data.decisionalCapacity)} />
        </SummaryCard>
        <SummaryCard title="Demographics">
          <SummaryRow label="Name" value={name} />
          <SummaryRow label="Date of Birth" value={longDate(data.dateOfBirth) || 'Not provided'} />
          <SummaryRow label="Gender" value={data.gender || 'Not specified'} />
        </SummaryCard>
        <SummaryCard title="Allergies & Links">
          <SummaryRow
            label="Allergies"
            value={allergiesOf(data) ?? 'Not specified'}
            valueColor={data.allergyStatus === 'yes' ? 'destructive' : undefined}
          />
          {data.linkedIncidentId !== '' && (
            <SummaryRow label="Linked CAD" value={data.linkedIncidentLabel || data.linkedIncidentId} />
          )}
        </SummaryCard>
      </Columns>
    </StepPanel>
  );
}

const TYPE_BADGES: Record<IntakeWizardData['patientType'], { text: string; color: ColorValue }> = {
  injured: { text: 'Injured', color: 'destructive' },
  sick: { text: 'Sick', color: 'alert' },
  '': { text: '—', color: 'textMuted' },
};

function PatientHeader({ data, name }: { data: IntakeWizardData; name: string }) {
  const { text, color } = TYPE_BADGES[data.patientType];
  // With large text the badge comes below the name.
  const nameWidth = 130 * useWindowDimensions().fontScale;
  return (
    <Card isRow wrap gap="md">
      <IconDisc icon="person" color={colors.hvRed} size={52} />
      <Column gap={2} style={{ flexGrow: 1, flexShrink: 1, flexBasis: nameWidth }}>
        <Text size="title" weight="bold">
          {name}
        </Text>
        <Text color="textSecondary">{`${ageLine(data)} · ${data.gender || 'Unknown'}`}</Text>
      </Column>
      <Badge label={text} tone={color} />
    </Card>
  );
}

function MissingCard({ items }: { items: string[] }) {
  const alert = useColor('alert');
  return (
    <Column gap="xs" pad="md" radius="md" background={tint(alert, '18')} border="alert">
      <Row gap="sm">
        <Icon name="alert-circle" color="alert" />
        <Text weight="bold" heading={2}>
          Incomplete
        </Text>
      </Row>
      {items.map((item) => (
        <Text key={item}>{`•  ${item}`}</Text>
      ))}
    </Column>
  );
}

function SummaryCard({ title, children }: { title: string; children: ReactNode }) {
  return (
    <Card>
      <SectionTitle title={title} />
      {children}
    </Card>
  );
}

interface SummaryRowProps {
  label: string;
  value: string;
  valueColor?: ColorValue;
}

function SummaryRow({ label, value, valueColor = 'textPrimary' }: SummaryRowProps) {
  return (
    <Row wrap align="start" justify="between" style={{ columnGap: 16 }}>
      <Text color="textQuiet">{label}</Text>
      <Text weight="semiBold" align="right" color={valueColor} style={{ flexGrow: 1, flexShrink: 1 }}>
        {value}
      </Text>
    </Row>
  );
}

function answerOf(answer: boolean | null): Omit<SummaryRowProps, 'label'> {
  if (answer === null) return { value: 'Not specified' };
  return answer ? { value: 'Yes' } : { value: 'No', valueColor: 'destructive' };
}

function shownName({ noId, gender, firstName, lastName }: IntakeWizardData): string {
  if (noId) return `Unknown ${gender || 'Unknown'}`;
  return `${firstName} ${lastName}`.trim() || 'Not provided';
}

function ageLine(data: IntakeWizardData): string {
  const age = intakeAge(data);
  if (age === null) return 'Not provided';
  return data.dateOfBirth ? `${age} years old` : `~${age} years old (est.)`;
}

const longDate = (date: string) => formatDay(date, 'January 5, 2026', 'UTC');

function contactPointOf(data: IntakeWizardData): string {
  const { contactPoint, arrivalMethod, arrivalStaffDetail, linkedUnitName, linkedFacilityName } = data;
  if (contactPoint === 'field_contact') {
    if (linkedUnitName) return `Field Contact — Unit ${linkedUnitName}`;
    return linkedFacilityName ? `Field Contact — ${linkedFacilityName}` : 'Field Contact';
  }
  const detail = arrivalMethod === 'Event Staff' && arrivalStaffDetail.trim();
  return detail ? `Event Staff — ${detail}` : arrivalMethod || 'Not specified';
}
