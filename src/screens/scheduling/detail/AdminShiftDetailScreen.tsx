import { useNavigation } from '@react-navigation/native';

import { coverageRequests, groupOfShift, shiftResponses } from '@/api/scheduling/reads';
import { mayReadAnswers } from '@/api/scheduling/rights';
import { scheduledShift, type ScheduledShift } from '@/api/scheduling/shifts/shiftPage';
import { ShiftActivityLog } from '@/components/scheduling/ShiftActivityLog';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EventPageFrame } from '@/components/shifts/EventPageFrame';
import { EventSummaryCard } from '@/components/shifts/EventSummaryCard';
import { ShiftDetailsSection } from '@/components/shifts/ShiftDetailsSection';
import { ErrorBanner } from '@/components/states/ErrorBanner';
import { NotLoaded } from '@/components/states/NotLoaded';
import { Notice } from '@/components/states/Notice';
import { Remark } from '@/components/states/Remark';
import { useAreThere } from '@/contexts/data/useAreThere';
import { useLoaded, type Loaded } from '@/contexts/data/useLoaded';
import { useServerNow } from '@/contexts/data/useServerNow';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { SchedulingRoutes } from '../routes';
import { BiddersSection } from './BiddersSection';
import { PendingTradesForShift } from './PendingTradesForShift';
import { ProviderCard } from './ProviderCard';
import { ResponsesSection } from './ResponsesSection';
import { ShiftTiles } from './ShiftTiles';
import { isCancelled, isLate } from './state';

/** One shift, with what a scheduler can decide about it. */
export function AdminShiftDetailScreen({
  route: { params },
}: ScreenProps<SchedulingRoutes, 'AdminShiftDetail'>) {
  const reading = useLoaded(scheduledShift(params.shiftId));
  const { data: shift } = reading;
  const isComplete = usePartsAreThere(params.shiftId);
  if (!shift || !isComplete) return <PageWithoutShift {...reading} />;
  const { providerName = params.providerName, providerPhotoUrl = params.providerPhotoUrl } = shift;
  const provider = shift.providerId ? { providerName, providerPhotoUrl } : {};
  return <ShiftPage shift={{ ...shift, ...provider }} {...reading} />;
}

/** Whether the page can show. Parts above the action "Cancel" that load later would move it away under the user's thumb. */
function usePartsAreThere(shiftId: string): boolean {
  const readsAnswers = mayReadAnswers(useAuth().userProfile);
  return useAreThere([
    coverageRequests(shiftId),
    groupOfShift(shiftId),
    readsAnswers ? shiftResponses(shiftId) : null,
  ]);
}

type Reading = Loaded<ScheduledShift | null>;

function PageWithoutShift(reading: Reading) {
  const navigation = useNavigation();
  return (
    <Screen header={<ScreenHeader onBack={navigation.goBack} />}>
      <NotLoaded
        {...reading}
        empty={
          reading.data === null ? <Notice icon="calendar-outline" title="Shift not found." /> : undefined
        }
      />
    </Screen>
  );
}

function ShiftPage({ shift, ...reading }: Reading & { shift: ScheduledShift }) {
  const readsAnswers = mayReadAnswers(useAuth().userProfile);
  const responses = useLoaded(readsAnswers ? shiftResponses(shift.shiftId) : null);
  return (
    <EventPageFrame
      {...reading}
      place={shift}
      first={
        <>
          <StateBanner shift={shift} />
          <ProviderCard shift={shift} />
          <PendingTradesForShift shiftBubbleId={shift.shiftId} />
          <EventSummaryCard shift={shift} />
          <BiddersSection shift={shift} />
          {readsAnswers && <ResponsesSection {...responses} />}
          <ShiftTiles shift={shift} responses={responses.data} />
        </>
      }
    >
      <ShiftDetailsSection shift={shift} />
      {readsAnswers && <ShiftActivityLog shiftId={shift.shiftId} />}
    </EventPageFrame>
  );
}

function StateBanner({ shift }: { shift: ScheduledShift }) {
  const now = useServerNow();
  if (shift.isProviderGone) {
    const who = shift.providerName ?? 'The provider';
    const whatNow = shift.clockInTime
      ? `${who} is no longer active staff. End their hours in the timesheet and add a shift for someone else.`
      : `${who} is no longer active staff. Reassign this shift.`;
    return <ErrorBanner message={whatNow} />;
  }
  if (isLate(shift, now)) {
    const who = shift.providerName ? `${shift.providerName} hasn't checked in.` : 'No check-in recorded.';
    return <ErrorBanner message={`${who} Scheduled start has passed.`} />;
  }
  if (!isCancelled(shift)) return null;
  return (
    <Remark icon="close-circle-outline" color="textQuiet">
      This shift has been cancelled.
    </Remark>
  );
}
