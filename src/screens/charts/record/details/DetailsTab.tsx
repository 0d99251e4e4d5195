/*
 * Lays out one chart as banners above at most two columns of cards. The chart comes from
 * `useChart` and is handed down to most of the cards, while the banners and `NarrativeRow` read
 * the same context themselves. The cards save their own changes, so this component holds no state
 * and only passes `refresh` on to the screen.
 */
import { Column } from '@/components/basics/Box';
import { Columns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { useChart } from '@/contexts/charts/ChartProvider';

import { CareTeamCard } from './CareTeamCard';
import { ClinicalFlagsCard } from './ClinicalFlagsCard';
import { EventCard } from './EventCard';
import { FacilityRow } from './FacilityRow';
import { GuardianBanner } from './GuardianBanner';
import { NarrativeRow } from './NarrativeRow';
import { OtherCharts } from './OtherCharts';
import { PatientCard } from './PatientCard';
import { RecheckBanner } from './RecheckBanner';
import { TriageCard } from './TriageCard';

/** What the crew keeps current about a patient besides vitals and treatments. */
export function DetailsTab() {
  const { chart, isRefreshing, refresh } = useChart();
  // This return must stay ahead of the cards. `NarrativeRow` and `useChartColumn` read the id of
  // the context's chart without checking for null, so they would throw if they were rendered
  // before there is a chart.
  if (!chart) return null;
  // The banners stand outside the columns and take no room when they have nothing to tell. Two of
  // the text rows are conditional. The one about who brought the patient goes by the arrival
  // method alone. The field report shows for `field_contact` even while it is empty, so that it
  // can be written, and for other methods as soon as there is a text, so that an existing report
  // isn't hidden.
  return (
    <Screen
      maxWidth={FRAME_WIDTHS.wide}
      isRefreshing={isRefreshing}
      // No `oldSince` is given, since the screen around the tabs already says when the chart is old.
      refresh={refresh}
    >
      <GuardianBanner />
      <OtherCharts />
      <RecheckBanner />
      <Columns most={2}>
        <Column gap="md">
          <EventCard eventId={chart.referenceEvent} />
          <PatientCard chart={chart} />
          {chart.arrivalMethod === 'Event Staff' && (
            <NarrativeRow
              label="Brought In By"
              title="Who Brought Them In?"
              field="arrival_staff_detail"
              text={chart.arrivalStaffDetail}
              placeholder="Tap to add who brought them in..."
              icon="people-outline"
            />
          )}
          <FacilityRow chart={chart} />
          <NarrativeRow
            label="Intake Notes"
            field="intake_notes"
            text={chart.intakeNotes}
            placeholder="Tap to add intake notes..."
            icon="clipboard-outline"
          />
        </Column>
        <Column gap="md">
          <TriageCard chart={chart} />
          <NarrativeRow
            label="Treatment Notes"
            field="treatment_notes"
            text={chart.treatmentNotes}
            placeholder="Tap to add treatment notes..."
            icon="medkit-outline"
          />
          <ClinicalFlagsCard chart={chart} />
          <CareTeamCard chart={chart} />
          {(chart.fieldReport || chart.arrivalMethod === 'field_contact') && (
            <NarrativeRow
              label="Field Report"
              field="field_report"
              text={chart.fieldReport}
              placeholder="Tap to add field report..."
              icon="document-text-outline"
            />
          )}
        </Column>
      </Columns>
    </Screen>
  );
}
