/*
 * Decides whether a chart can be completed, shows why not, and completes it. Opening the sheet
 * reloads the chart, looks up a minor's guardian consent and starts the AI check. The local checks
 * and the AI's advice are merged into one list, which is split by severity: blockers disable the
 * button, warnings don't. Completing first sends what still waits on the phone, then closes the
 * chart on the server, and only then closes the sheet and leaves the screen.
 */
import { useNavigation } from '@react-navigation/native';
import { useEffect, useEffectEvent } from 'react';

import {
  completeChartNative,
  isChartCompleted,
  resubmitRevisionNative,
  type NativeChart,
} from '@/api/charts/chart';
import { latestGuardianAuth } from '@/api/charts/guardians';
import { checkChart, withAdvice } from '@/api/charts/rules/completion';
import { displayDisposition } from '@/api/charts/rules/dispositions';
import { TRIAGE_LABELS, triageLevelOf } from '@/api/charts/rules/triage';
import { entriesFor, keepSeen } from '@/api/charts/uncharted';
import { Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import { Text } from '@/components/basics/Text';
import { BottomSheetModal } from '@/components/overlays/BottomSheetModal';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { ErrorBanner } from '@/components/states/ErrorBanner';
import { useChart } from '@/contexts/charts/ChartProvider';
import { entries } from '@/contexts/charts/entries';
import { NotSentYet, sendWaiting } from '@/contexts/charts/sendWaiting';
import { useLoaded } from '@/contexts/data/useLoaded';
import { ifStillHere } from '@/lib/navigation/ifStillHere';
import { formatTime24 } from '@/lib/time/time24';
import { ask } from '@/services/ask';
import { lookBeforeTelling } from '@/services/unsent/lostAnswer';
import { getCurrentAuthUserId } from '@/services/supabaseData';

import { isRequest } from '../../entry/draftKeys';
import { useKeptDrafts } from '../../entry/useKeptDrafts';
import { useDecision } from '../useDecision';

import { Blockers, CheckStatus, Warnings } from './CompletionChecks';
import { useCompletionAdvice } from './useCompletionAdvice';

interface CompleteChartSheetProps {
  /**
   * Sets off the reload, the guardian lookup and the AI check. While it is false, none of them is
   * started.
   */
  visible: boolean;
  onClose: () => void;
}

/** The last look at a chart before it is closed. */
export function CompleteChartSheet({ visible, onClose }: CompleteChartSheetProps) {
  const { chart, vitals, treatments, signatures, unsent, isFresh, isRefreshing, refresh } = useChart();
  const navigation = useNavigation();
  // Consent is looked up for minors only. This and the hooks below have to run before the early
  // return for a missing chart, which is why they cope with chart being null.
  const guardian = useLoaded(visible && chart?.minor ? latestGuardianAuth(chart.id) : null);
  const { kept } = useKeptDrafts(entriesFor(chart?.id ?? ''));
  // Counts both entries waiting to be sent and drafts still being written. Drafts of requests are
  // left out.
  const isOnPhone = unsent.length > 0 || [...kept.keys()].some((key) => !isRequest(key));
  const advice = useCompletionAdvice(visible, chart && { chart, vitals, treatments });
  const { isBusy, take } = useDecision();
  const leave = ifStillHere(navigation, navigation.goBack);

  // Wrapped so that a new refresh function doesn't trigger another reload: the effect follows
  // visible alone.
  const reloadOnOpening = useEffectEvent(refresh);
  useEffect(() => {
    if (visible) void reloadOnOpening();
  }, [visible]);

  if (!chart) return null;
  const { guardianComplaintCategories: aiComplaintCategories } = advice;
  // Consent that is still loading goes into the check as null, just like consent that doesn't
  // exist. The list can therefore change once it arrives, and isKnown below keeps the button
  // disabled until then.
  const items = withAdvice(
    checkChart({
      chart,
      vitals,
      treatments,
      signatures,
      guardian: guardian.data ?? null,
      aiComplaintCategories,
    }),
    advice.items,
  );
  const blockers = items.filter(({ severity }) => severity === 'blocker');
  const warnings = items.filter(({ severity }) => severity === 'warning');
  // For a minor the button waits for the AI check, because the complaint categories it returns
  // feed the local checks. For other patients the chart can be completed while the check is
  // running.
  const isRunning = advice.state === 'running';
  const isOld = !isFresh || guardian.failed || guardian.oldSince !== null;
  // Here undefined and null differ: a minor whose guardian data is undefined is still being looked
  // up, while null is an answer and lets the checks count.
  const isKnown = !isOld && (!chart.minor || guardian.data !== undefined);

  // The id and the revision flag come from the chart passed in when the button is pressed, so they
  // stay the same through all the waiting in decide.
  const complete = ({ id, chartReviewRevisionRequested }: NativeChart) =>
    take({
      async decide() {
        // Has to come before completing, since entries can't be added to a completed chart.
        // Records that remain unsent stop the completion with an error, while a remaining photo is
        // left to the user to decide.
        const { records, hasPhotos } = await sendWaiting(id);
        if (records.length > 0) throw new NotSentYet(records);
        if (hasPhotos && !(await askToLeavePhoto())) return false;
        try {
          // A chart sent back for revision is resubmitted, which takes no user id. Any other is
          // completed in the name of the signed-in user.
          if (chartReviewRevisionRequested) await resubmitRevisionNative(id);
          else await completeChartNative(id, await getCurrentAuthUserId());
        } catch (error) {
          // An error doesn't prove that the chart is still open, as the answer may have been lost
          // on the way. The error is thrown on unless the look at isChartCompleted settles it, and
          // in that case the completion counts as done.
          if (!(await lookBeforeTelling(error, () => isChartCompleted(id)))) throw error;
        }
        return true;
      },
      failure: 'Failed to complete chart',
      onDone() {
        // The chart in hand still has the status from before, so the new one is set on a copy.
        keepSeen({ ...chart, chartStatus: 'completed' });
        onClose();
        leave();
      },
    });

  return (
    <BottomSheetModal visible={visible} onClose={onClose} backgroundColor="background">
      <Screen
        header={<ScreenHeader title="Complete Chart" onClose={onClose} />}
        footer={
          <Button
            kind="stop"
            icon="checkmark-done"
            label="Complete Chart"
            busy={isBusy}
            disabled={blockers.length > 0 || !isKnown || (chart.minor && isRunning)}
            onPress={() => void complete(chart)}
          />
        }
      >
        <Summary chart={chart} vitalCount={vitals.length} />
        {isOld && (
          <ErrorBanner message="The latest version of this chart didn't load. Try again before you complete it.">
            <Button
              kind="secondary"
              icon="refresh"
              label="Try again"
              busy={isRefreshing}
              onPress={() => {
                // Either the chart or the guardian's consent can make the data old, so both are
                // loaded again.
                void refresh();
                guardian.refresh();
              }}
            />
          </ErrorBanner>
        )}
        {isOnPhone && (
          <ErrorBanner message="Some entries are still only on this phone: see Vitals, Treatments and Actions. They can't be added to a completed chart.">
            {unsent.length > 0 && (
              <Button
                kind="secondary"
                icon="cloud-upload-outline"
                label="Send it now"
                onPress={entries.sendAll}
              />
            )}
          </ErrorBanner>
        )}
        <Blockers items={blockers} />
        <Warnings items={warnings} />
        {(isRunning || (items.length === 0 && isKnown && !isOnPhone)) && (
          <CheckStatus
            result={isRunning ? 'running' : advice.state === 'unavailable' ? 'unavailable' : 'passed'}
          />
        )}
      </Screen>
    </BottomSheetModal>
  );
}

/**
 * The same component under a second name: a change to the sheet reaches the users of both.
 */
export { CompleteChartSheet as DischargeSheet };

/**
 * Completing goes on only if this resolves to a truthy value. Otherwise decide returns false
 * before anything is sent to complete the chart.
 */
const askToLeavePhoto = () =>
  ask('A photo is still being sent', 'Once completed, the chart must be re-opened to add it.', {
    yes: 'Complete anyway',
    no: 'Wait',
  });

function Summary({ chart, vitalCount }: { chart: NativeChart; vitalCount: number }) {
  const { eventTimeZone } = useChart();
  const triage = triageLevelOf(chart.triageLevel);
  // The fallbacks use ||, so an empty text counts as missing too. A triage level that
  // triageLevelOf doesn't recognise is shown as it was entered, then the tag, then "Not set". The
  // disposition gets a row only if there is one. Labels serve as React keys below and must stay
  // unique.
  const lines = [
    ['Patient', chart.patientRecord || 'Unknown'],
    ['Chief Complaint', chart.chiefComplaint || 'N/A'],
    ['Intake Time', chart.intakeTime ? formatTime24(chart.intakeTime, eventTimeZone) : 'N/A'],
    ['Triage Level', triage ? TRIAGE_LABELS[triage] : chart.triageLevel || chart.triageTag || 'Not set'],
    ['Vitals', `${vitalCount} recorded`],
    ...(chart.disposition ? [['Disposition', displayDisposition(chart.disposition)]] : []),
  ];
  return (
    <Card gap={12}>
      {lines.map(([label, value]) => (
        <Row key={label} wrap justify="between" align="start" style={{ columnGap: 16, rowGap: 2 }}>
          <Text color="textQuiet">{label}</Text>
          <Text shrink weight="semiBold">
            {value}
          </Text>
        </Row>
      ))}
    </Card>
  );
}
