/*
 * Lays out the closing steps of a chart in two columns, with the buttons to complete or delete it
 * below. ActionsTab loads the attachments and the event's capabilities and holds the page back
 * until both reads are there. Closing then picks the buttons from the chart's state. A deletion is
 * a request for approval: it is confirmed first, then waiting entries are sent, and after that the
 * request itself goes out.
 */
import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';

import { requestChartDeletion, type NativeChart } from '@/api/charts/chart';
import { eventCapabilities } from '@/api/charts/chartEvent';
import { DISPOSITIONS } from '@/api/charts/rules/dispositions';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { useSending } from '@/components/forms/useSending';
import { ListRow } from '@/components/lists/ListRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { Columns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { useSettledTaps } from '@/components/screen/SettledTaps';
import { LoadingState } from '@/components/states/LoadingState';
import { useChart } from '@/contexts/charts/ChartProvider';
import { NotSentYet, sendWaiting } from '@/contexts/charts/sendWaiting';
import { useAreThere } from '@/contexts/data/useAreThere';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { ifStillHere } from '@/lib/navigation/ifStillHere';
import { askFirst } from '@/services/ask';
import { changed } from '@/services/data/reads';
import { spacing } from '@/theme/tokens';

import { CompleteChartSheet } from '../completion/CompleteChartSheet';

import { AttachedFiles } from './AttachedFiles';
import { DispositionRows } from './DispositionRows';
import { DispositionSummary } from './DispositionSummary';
import { DocumentRows } from './DocumentRows';
import { chartAttachments } from './reads';
import { SignatureRows } from './SignatureRows';
import { TransportSummary } from './TransportSummary';

const GAP = spacing.lg;

/** A chart's documents, disposition and signatures, and the buttons to complete or delete it. */
export function ActionsTab() {
  const { chart, isRefreshing, refresh } = useChart();
  // A read is left empty if it has nothing to ask for: both without a chart, and the event's for a
  // chart without a reference event. The same two objects go to useLoaded and useAreThere, so that
  // the page waits for exactly what it loads.
  const reads = {
    attachments: chart && chartAttachments(chart.id),
    event: chart?.referenceEvent ? eventCapabilities(chart.referenceEvent) : null,
  };
  const attachments = useLoaded(reads.attachments);
  const event = useLoaded(reads.event);
  const isComplete = useAreThere([reads.attachments, reads.event]);
  // A failed load counts as having files, so that the group appears with its row to try again. An
  // empty list that did load hides the group.
  const hasFiles = attachments.failed || (attachments.data ?? []).length > 0;
  // Rows that come late push the others down, so that another one lies under the finger.
  useSettledTaps([Boolean(event.data), attachments.failed, attachments.data?.length ?? 0].join());
  // Stands below the hooks, which have to run in the same order on each render, with or without a
  // chart.
  if (!chart) return null;
  if (!isComplete) return <LoadingState />;

  // Pulling down renews the chart as well as the two reads, because the rows for disposition and
  // signatures are drawn from the chart.
  function reload() {
    attachments.refresh();
    event.refresh();
    void refresh();
  }

  return (
    <Screen maxWidth={FRAME_WIDTHS.wide} refresh={reload} isRefreshing={isRefreshing}>
      <Columns most={2} gapY={GAP}>
        <Column gap={GAP}>
          <DocumentRows chart={chart} event={event.data} />
          {hasFiles && (
            <RowGroup title="Attached Files">
              {attachments.data ? (
                <AttachedFiles attachments={attachments.data} />
              ) : (
                <ListRow
                  icon="refresh"
                  title="The attached files didn't load"
                  subtitle="Tap to try again"
                  onPress={attachments.refresh}
                />
              )}
            </RowGroup>
          )}
        </Column>
        <Column gap={GAP}>
          <DispositionRows chart={chart} event={event.data} />
          {chart.disposition === DISPOSITIONS.TRANSPORTED ? (
            <TransportSummary chart={chart} />
          ) : (
            <DispositionSummary chart={chart} />
          )}
          <SignatureRows chart={chart} />
        </Column>
      </Columns>
      <Closing chart={chart} />
    </Screen>
  );
}

function Closing({ chart }: { chart: NativeChart }) {
  // The Complete button depends on this, but the Delete button doesn't: deletion can be requested
  // for a completed chart too.
  const { isCompleted } = useChart();
  const deletion = useDeletionRequest(chart);
  // While a request is pending, the button is disabled and says so, which prevents a second
  // request for the same chart.
  const isDeletionPending = chart.deletionStatus === 'pending';
  return (
    <Column gap="md" maxWidth={FRAME_WIDTHS.narrow} style={{ marginTop: spacing.sm }}>
      {!isCompleted && <Completion isPossible={Boolean(chart.disposition)} />}
      <Button
        kind="destructive"
        icon="trash-outline"
        label={isDeletionPending ? 'Deletion Pending' : 'Delete Chart'}
        busy={deletion.isBusy}
        disabled={isDeletionPending}
        onPress={deletion.ask}
      />
    </Column>
  );
}

/** Shows until the chart is completed. Its sheet then closes too, even if a colleague did it or the answer got lost. */
function Completion({ isPossible }: { isPossible: boolean }) {
  // Lives in here and not in Closing, so that it is gone once the chart is completed. After a
  // re-opening, the sheet starts closed.
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <Button
        kind="stop"
        icon="checkmark-done"
        label="Complete Chart"
        disabled={!isPossible}
        onPress={() => setOpen(true)}
      />
      {!isPossible && (
        <Text size="note" color="textQuiet" align="center">
          Set the patient disposition first.
        </Text>
      )}
      <CompleteChartSheet visible={isOpen} onClose={() => setOpen(false)} />
    </>
  );
}

/**
 * Joins the confirmation, the sending and the messages into one ask for the button. The button is
 * busy while the request runs, not while the question is still open.
 */
function useDeletionRequest(chart: NativeChart) {
  const { user } = useAuth();
  const { isCompleted } = useChart();
  const navigation = useNavigation();
  const { isSending, run } = useSending();

  const request = () =>
    run(
      async () => {
        // Entries that arrive after the request would look as if the chart were in use. A completed chart takes none.
        if (!isCompleted) {
          // Tries to send the chart's waiting entries and gets back what is still left. Records
          // come as a list but photos as a yes or no, so one or several photos add the single item
          // "a photo".
          const { records, hasPhotos } = await sendWaiting(chart.id);
          const left = hasPhotos ? [...records, 'a photo'] : records;
          // Throwing here stops the run before the request goes out. With one record and two
          // photos left, the error gets two items and the chart isn't flagged.
          if (left.length > 0) throw new NotSentYet(left);
        }
        // The name falls back to "Unknown" if it is missing or empty, so its absence doesn't hold
        // up the request.
        await requestChartDeletion(chart, user?.firstName || 'Unknown');
        // Comes after the await, so a failed request doesn't report a change to the charts.
        changed('charts');
      },
      {
        // Entries that are still waiting get the error's own message, as the user can do something
        // about them. Other errors get the general one.
        explain: (error) => ({
          title: 'Error',
          message:
            error instanceof NotSentYet ? error.message : 'Failed to request deletion. Please try again.',
        }),
        success: () => ['Deletion Requested', 'A supervisor has been notified to approve this deletion.'],
        then: ifStillHere(navigation, navigation.goBack),
      },
    );

  // Nothing is sent at this point: request is handed over as the step that follows a yes.
  const ask = () =>
    askFirst(
      'Delete Chart',
      'This will send a deletion request to a supervisor for approval. The chart will be flagged until approved.',
      { yes: 'Request Deletion', isDestructive: true, then: request },
    );
  return { isBusy: isSending, ask };
}
