import { useWindowDimensions } from 'react-native';

import { legacyChart, type LegacyChart, type TagColor } from '@/api/charts/legacyCharts';
import { formatDobLong } from '@/api/charts/rules/birthDates';
import { Column, Disc } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Text } from '@/components/basics/Text';
import { Columns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { NotLoaded } from '@/components/states/NotLoaded';
import { Notice } from '@/components/states/Notice';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';
import { firstLetters } from '@/lib/text/initials';
import { tint } from '@/theme/tint';

import type { ChartRoutes } from '../routes';
import { dateTimeText } from './dateTexts';
import { DetailRow, DetailSection } from './DetailSection';
import { GenerationBadge } from './GenerationBadge';
import { useReadable } from './useReadable';

/** A read-only chart from the legacy archive. */
export function Sv3ChartDetailScreen({ route, navigation }: ScreenProps<ChartRoutes, 'Sv3ChartDetail'>) {
  const loaded = useLoaded(legacyChart(route.params.bubbleId));
  const { data: chart, oldSince } = loaded;
  return (
    <Screen
      oldSince={oldSince}
      maxWidth={FRAME_WIDTHS.wide}
      header={
        <ScreenHeader
          title="Chart Detail"
          subtitle={chart ? `SV3 · ${chart.patientName}` : undefined}
          onBack={navigation.goBack}
        />
      }
    >
      {chart ? (
        <ArchivedChart chart={chart} />
      ) : (
        <NotLoaded {...loaded} empty={<Notice icon="document-outline" title="Chart not found." />} />
      )}
    </Screen>
  );
}

function ArchivedChart({ chart }: { chart: LegacyChart }) {
  return (
    <>
      <Card>
        <Text weight="medium" align="center">
          📖 Archive record — view only
        </Text>
      </Card>
      <Patient chart={chart} />
      <Columns most={2}>
        <Incident chart={chart} />
        <Encounter chart={chart} />
        {chart.narrative && <Paragraph title="Narrative" text={chart.narrative} />}
        {chart.generalImpression && <Paragraph title="General Impression" text={chart.generalImpression} />}
        <Treatment chart={chart} />
        <Provider chart={chart} />
        {chart.refusedHospitalization && <Refusal chart={chart} />}
      </Columns>
    </>
  );
}

interface PartProps {
  chart: LegacyChart;
}

const TRIAGE: Record<TagColor, { label: string; color: `#${string}` }> = {
  green: { label: '🟢 Green', color: '#22c55e' },
  yellow: { label: '🟡 Yellow', color: '#eab308' },
  red: { label: '🔴 Red', color: '#ef4444' },
};
const NO_TRIAGE = '#6b7280';

function Patient({ chart }: PartProps) {
  const { fontScale } = useWindowDimensions();
  const { patientName, gender, age, dob, tagColor } = chart;
  const color = tagColor ? TRIAGE[tagColor].color : NO_TRIAGE;
  const demographics = [
    gender?.charAt(0).toUpperCase(),
    age !== null && `${age} y/o`,
    dob && `DOB ${formatDobLong(dob)}`,
  ];
  return (
    <Card isRow wrap gap="md">
      <Disc size={56} background={tint(color, '20')} border={color} style={{ borderWidth: 2 }}>
        <Text size="title" weight="bold" color={useReadable(color)} allowFontScaling={false}>
          {firstLetters(patientName) || '?'}
        </Text>
      </Disc>
      <Column gap={2} style={{ flexGrow: 1, flexShrink: 1, flexBasis: 160 * fontScale }}>
        <Text size="title" weight="bold">
          {patientName}
        </Text>
        <Text color="textSecondary">{demographics.filter(Boolean).join(' · ')}</Text>
      </Column>
      <GenerationBadge source="sv3" />
    </Card>
  );
}

function Incident({ chart }: PartProps) {
  const triage = chart.tagColor && TRIAGE[chart.tagColor];
  const triageInk = useReadable(triage?.color ?? NO_TRIAGE);
  return (
    <DetailSection title="Incident">
      <DetailRow label="Chief Complaint" value={chart.chiefComplaint} />
      <DetailRow label="Category" value={chart.patientCategory} />
      <DetailRow label="Patient Type" value={chart.patientType} />
      <DetailRow label="Triage" value={triage?.label} valueColor={triage ? triageInk : undefined} />
      <DetailRow label="Arrival" value={chart.arrivalMethod} />
      <DetailRow label="ALS Level" value={chart.alsLevelOfCare} />
    </DetailSection>
  );
}

const Encounter = ({ chart }: PartProps) => (
  <DetailSection title="Event">
    <DetailRow label="Event" value={chart.eventName} />
    <DetailRow label="Venue" value={chart.venueName} />
    <DetailRow label="Treatment Area" value={chart.treatmentArea} />
    <DetailRow label="Medical Unit" value={chart.medicalUnitName} />
    <DetailRow label="CAD #" value={chart.cadNumber} />
    <DetailRow label="Intake" value={dateTimeText(chart.intakeTime)} />
    <DetailRow label="Discharge" value={dateTimeText(chart.dischargeTime)} />
  </DetailSection>
);

const Paragraph = ({ title, text }: { title: string; text: string }) => (
  <DetailSection title={title}>
    <Text>{text}</Text>
  </DetailSection>
);

const Treatment = ({ chart }: PartProps) => (
  <DetailSection title="Treatment">
    <DetailRow label="Given" value={chart.treatmentGiven} />
    <GivenRow label="Comments" value={chart.treatmentComments} />
    <GivenRow label="OTC Medication" value={chart.otcMedication} />
    <GivenRow label="OTC Dosage" value={chart.otcDosage} />
    <DetailRow label="Disposition" value={chart.disposition} />
  </DetailSection>
);

const Provider = ({ chart }: PartProps) => (
  <DetailSection title="Provider">
    <DetailRow label="Intake Provider" value={chart.intakeProviderName} />
    <GivenRow label="Primary Caregiver ID" value={chart.primaryCaregiverId} />
    <GivenRow label="Department" value={chart.companyDepartment} />
  </DetailSection>
);

const Refusal = ({ chart }: PartProps) => {
  const signed = useReadable('#22c55e');
  return (
    <DetailSection title="Refusal">
      <DetailRow label="Refusal Time" value={dateTimeText(chart.refusedHospitalizationTime)} />
      <DetailRow label="Witness" value={chart.refusalWitnessName} />
      <DetailRow
        label="Signature on File"
        value={chart.hasRefusalSignature ? 'Yes' : 'No'}
        valueColor={chart.hasRefusalSignature ? signed : 'textMuted'}
      />
    </DetailSection>
  );
};

/** Shows only if the chart has a value. */
const GivenRow = (row: { label: string; value: string | null }) =>
  row.value ? <DetailRow {...row} /> : null;
