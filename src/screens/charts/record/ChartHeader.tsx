/*
 * Builds the top of the chart from the provider's data: a title bar with the intake time and
 * badges, and the allergy line beneath it. It also renders before there is a chart, so the title,
 * subtitle and badges each have a form for that case, and AllergyLine handles its own.
 */
import { useNavigation } from '@react-navigation/native';

import { TRIAGE_COLORS, TRIAGE_LABELS, triageLevelOf, type TriageLevel } from '@/api/charts/rules/triage';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { inkOnTriage } from '@/components/charts/triageInk';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { useChart } from '@/contexts/charts/ChartProvider';
import { formatDateTime24WithTz } from '@/lib/time/time24';

import { AllergyLine } from './AllergyLine';

/** Who the patient is, how urgent they are and what they are allergic to, on every tab. */
export function ChartHeader() {
  const navigation = useNavigation();
  // The intake time is formatted with the time zone of the event, which can differ from that of
  // the device.
  const { chart, eventTimeZone } = useChart();
  // Runs without a chart too and then gets undefined. A falsy level leaves the badge out, and with
  // no fast track either, the header gets no actions at all.
  const triage = triageLevelOf(chart?.triageLevel);
  return (
    <>
      <ScreenHeader
        title={chart ? chart.patientRecord || 'Patient' : 'Patient Chart'}
        subtitle={chart?.intakeTime ? formatDateTime24WithTz(chart.intakeTime, eventTimeZone) : undefined}
        onBack={navigation.goBack}
        actions={
          triage || chart?.isFastTrack ? (
            <Row gap="sm">
              {triage && <TriageBadge level={triage} />}
              {chart?.isFastTrack && <FastTrackBadge />}
            </Row>
          ) : undefined
        }
      />
      <AllergyLine />
    </>
  );
}

/**
 * Shows the bare level, while a screen reader hears "Triage" and the level's label, since the
 * color says nothing to its user.
 */
function TriageBadge({ level }: { level: TriageLevel }) {
  return (
    <Column
      accessible
      accessibilityLabel={`Triage ${TRIAGE_LABELS[level]}`}
      padX={12}
      padY={6}
      radius="sm"
      background={TRIAGE_COLORS[level]}
    >
      <Text
        size="heading"
        weight="bold"
        color={inkOnTriage(level)}
        capitals
        maxFontSizeMultiplier={MOST_GROWTH}
      >
        {level}
      </Text>
    </Column>
  );
}

/**
 * Caps the badges' text below the 1.5 of the allergy line, as they share one row with the title.
 * At a system text scale of 2, they grow by 1.3.
 */
const MOST_GROWTH = 1.3;

const FastTrackBadge = () => (
  <Row accessible accessibilityLabel="Fast track" gap={2} padX={6} padY={6} radius="sm" border="primary">
    <Icon name="flash" size={16} color="primary" />
    <Text size="label" weight="bold" color="primary" maxFontSizeMultiplier={MOST_GROWTH}>
      FT
    </Text>
  </Row>
);
