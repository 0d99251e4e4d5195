/*
 * Shows the full-screen page on which a unit hands its patient to a tent, with a QR code built
 * from the chart. The chart handed in shows at once and gives way to the loaded one, so a change
 * of the chart while the page is open decides what stands in the code's place. A chart up for
 * deletion and a patient already in a tent each replace the code with a notice, and the line that
 * asks to present the code goes with it. The call, the patient's name and the chart's entries stay
 * visible in all three cases. Nothing here writes to the chart.
 */
import { LinearGradient } from 'expo-linear-gradient';
import { StatusBar } from 'expo-status-bar';
import type { ReactNode } from 'react';
import { ScrollView } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { encodeHandoffQR } from '@/api/charts/rules/handOffCode';
import { fieldChart, fieldChartById, joinedChart, type FieldChartRecord } from '@/api/crew/fieldChart';
import type { ActiveIncident } from '@/api/dispatch/activeIncident';
import { cleanIncidentLocation } from '@/api/dispatch/vocabulary';
import { Badge } from '@/components/basics/Badge';
import { Card } from '@/components/basics/Card';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { colors, spacing } from '@/theme/tokens';
import { Column, Row } from '@/components/basics/Box';
import type { IconName } from '@/components/basics/Icon';
import { IconText } from '@/components/basics/IconText';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { QrCode } from '@/components/codes/QrCode';
import { Columns, useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Notice } from '@/components/states/Notice';
import { useLoadedOverScreens } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';

import { PriorityBadge } from '../incident/PriorityBadge';
import { callOf, whoIs } from './patientOfCall';

interface PatientTransferScreenProps {
  incident: ActiveIncident;
  /**
   * The chart as it was known when the screen opened. It supplies the id to load by, and its
   * content shows for as long as that load has brought no data.
   */
  chart: FieldChartRecord;
  /** The unit's call sign. */
  unitIdSearchable: string | null;
  onClose: () => void;
}

/** The code by which a tent takes over the unit's patient. It needs no network. */
export function PatientTransferScreen({
  incident,
  chart: known,
  unitIdSearchable,
  onClose,
}: PatientTransferScreenProps) {
  // The user is needed only to look up a chart they have joined. Without one, no such query is
  // passed on, and the code still shows.
  const { user } = useAuth();
  // Everything below reads this chart and not `known`, or a deletion or a handover that happens
  // while the screen is open would leave the code standing.
  const chart = useLoadedOverScreens(fieldChartById(known.id)).data ?? known;
  // Loading the call's charts lets the phone remember that a tent has taken over the patient. The next patient must not get
  // the same code, even without a network.
  const ofCall = callOf({ incident, unitIdSearchable: unitIdSearchable ?? '' });
  useLoadedOverScreens(fieldChart(ofCall));
  // The results of this load and the one above aren't used here. The two cover the unit's own
  // chart and another unit's chart that the user has joined.
  useLoadedOverScreens(user && joinedChart(ofCall, user.userId));
  const { top, bottom, left, right } = useSafeAreaInsets();
  // On a phone turned on its side the code needs the whole height.
  const isCodeBeside = useColumns({ most: 2 }) > 1;
  // Built once and placed in one of two spots: under the QR code in a single column, or at the top
  // of the second column when the code stands beside the text. Both places test isCodeBeside, so
  // the name never shows twice.
  const who = (
    <Text size="title" weight="bold" align={isCodeBeside ? 'left' : 'center'}>
      {whoIs(chart)}
    </Text>
  );
  // Moves in the same way as the name: above the code in a single column, and beside it in two,
  // where it would otherwise take height from the code.
  const call = <Call incident={incident} unitIdSearchable={unitIdSearchable} />;
  return (
    <Column fill background="background">
      <StatusBar style="light" />
      <LinearGradient
        colors={[colors.hvRed, '#8B1519']}
        start={{ x: 0, y: 0 }}
        end={{ x: 1, y: 1 }}
        style={{
          paddingTop: top + spacing.sm,
          paddingBottom: 12,
          paddingLeft: left + spacing.md,
          paddingRight: right + spacing.md,
        }}
      >
        <Row gap="sm">
          <Column style={{ width: 44 }} />
          <Text fill size="title" weight="bold" color={colors.white} align="center" heading={1}>
            Patient Transfer
          </Text>
          <IconButton icon="close" label="Close" color={colors.white} onPress={onClose} />
        </Row>
      </LinearGradient>
      <ScrollView
        contentContainerStyle={{
          padding: spacing.md,
          paddingBottom: bottom + spacing.md,
          paddingLeft: left + spacing.md,
          paddingRight: right + spacing.md,
        }}
      >
        <Column gap="md" maxWidth={FRAME_WIDTHS.text}>
          {!isCodeBeside && call}
          <Columns most={2}>
            {chart.isToGo ? (
              // With this code, a tent would document in a chart that nobody else uses any more.
              <NoCode
                icon="trash-outline"
                title="Chart marked for deletion"
                message="The patient may have another. Close this and press “Show QR” again."
              />
            ) : chart.isInTent ? (
              <NoCode
                icon="checkmark-circle-outline"
                title="Received at a tent"
                message="For the next patient, close this and press “Show QR” again."
              />
            ) : (
              <Code chart={chart}>{!isCodeBeside && who}</Code>
            )}
            <Column gap="md">
              {isCodeBeside && who}
              {isCodeBeside && call}
              <FieldSummary chart={chart} />
              {!chart.isToGo && !chart.isInTent && (
                <Line icon="information-circle-outline">
                  Present this QR code to the triage provider. They will scan it to receive the patient and
                  open the chart you started.
                </Line>
              )}
            </Column>
          </Columns>
        </Column>
      </ScrollView>
    </Column>
  );
}

/**
 * Identifies the call, so that both crews can check that the code belongs to it. A call without a
 * type reads "Unknown", while a missing location or call sign leaves out its line.
 */
function Call({
  incident,
  unitIdSearchable,
}: Pick<PatientTransferScreenProps, 'incident' | 'unitIdSearchable'>) {
  const { incidentNum, callType, priority, location } = incident;
  return (
    <Column gap="sm">
      <Row gap="sm">
        <Badge isFilled label={`#${incidentNum}`} tone={colors.hvRed} />
        <Text fill size="heading" weight="bold" numberOfLines={1} maxFontSizeMultiplier={1.5}>
          {callType || 'Unknown'}
        </Text>
        <PriorityBadge priority={priority} />
      </Row>
      {location && <Line icon="location-outline">{cleanIncidentLocation(location)}</Line>}
      {unitIdSearchable && <Line icon="car-outline">{unitIdSearchable}</Line>}
    </Column>
  );
}

/**
 * Takes a plain string only, so a caller has to put the whole text together before passing it in.
 */
function Line({ icon, children }: { icon: IconName; children: string }) {
  return (
    <IconText icon={icon} color="textSecondary">
      {children}
    </IconText>
  );
}

/** The width of the code, with the empty margin that scanners need around it. */
const CODE_SIZE = 232;

/**
 * Draws the code and, below it, the number that people can read out or copy. The caller shows this
 * only for a chart that is neither up for deletion nor in a tent. Nothing in here checks that
 * again.
 */
function Code({ chart, children }: { chart: FieldChartRecord; children: ReactNode }) {
  const { bubbleId, incidentRecord, slug, wristbandId } = chart;
  // The code carries the chart's bubbleId, not the id by which this screen loads it. A chart that
  // has no slug yet is encoded without an MRN. The wristband number printed below in that case
  // isn't part of the code.
  const text = encodeHandoffQR({
    chartRef: bubbleId,
    incidentId: incidentRecord ?? '',
    mrn: slug ?? undefined,
  });
  // The white background and the fixed size stay the same in every theme and layout, since a
  // scanner needs dark on light and the empty margin.
  return (
    <Card align="center" gap="md" background="card">
      <Text size="action" weight="semiBold" align="center">
        Scan to receive patient
      </Text>
      <Column background={colors.white} radius="md" style={{ overflow: 'hidden' }}>
        <QrCode text={text} size={CODE_SIZE} logoSize={40} label="Patient transfer code" />
      </Column>
      {children}
      <Column align="center">
        <Text size="caption" weight="bold" color="textQuiet">
          MRN
        </Text>
        <Text size="headline" weight="bold" align="center" selectable>
          {slug || wristbandId}
        </Text>
      </Column>
    </Card>
  );
}

/**
 * Takes the place of the code in the same column, so the layout doesn't depend on which of the
 * three cases applies.
 */
const NoCode = (notice: { icon: IconName; title: string; message: string }) => (
  <Card background="card">
    <Notice {...notice} />
  </Card>
);

/**
 * Lists what the field crew has entered, and stays on screen when the code is gone. It reads the
 * loaded chart, so entries that arrive while the screen is open show up here.
 */
function FieldSummary({ chart }: { chart: FieldChartRecord }) {
  const { chiefComplaint, generalImpression, treatmentNotes, patientRecord } = chart;
  // The order here is the order on screen. A field without a value gets no row, so a chart with
  // only a complaint and a name shows CC and PT.
  const rows = [
    ['CC', chiefComplaint],
    ['GI', generalImpression],
    ['TX', treatmentNotes],
    ['PT', patientRecord],
  ] as const;
  return (
    <Card background="card">
      <SectionTitle title="FIELD CHART" />
      {rows.map(
        ([label, value]) =>
          value && (
            <Row key={label} gap="sm" align="start">
              <Text weight="bold" color="textSecondary" style={{ minWidth: 32 }}>
                {label}
              </Text>
              <Text fill>{value}</Text>
            </Row>
          ),
      )}
    </Card>
  );
}
