import { useNavigation } from '@react-navigation/native';
import { useEffect, useEffectEvent, useRef, useState } from 'react';

import { myOpenCharts } from '@/api/charts/openCharts';
import { eventOf } from '@/api/events/facts';
import { isCheckOutDue, useEventPageState } from '@/api/shifts/eventPage';
import type { Shift } from '@/api/shifts/shift';
import { Button } from '@/components/basics/Button';
import { EventChatList } from '@/components/chat/EventChatList';
import { EventPageFrame } from '@/components/shifts/EventPageFrame';
import { EventSummaryCard } from '@/components/shifts/EventSummaryCard';
import { Section } from '@/components/basics/SectionTitle';
import { ShiftDetailsSection } from '@/components/shifts/ShiftDetailsSection';
import { placeOf, ShiftSheets } from '@/components/shifts/ShiftSheets';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useRefresh } from '@/contexts/data/useRefresh';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useShift } from '@/contexts/shifts/ShiftProvider';
import { useOneShift } from '@/contexts/shifts/useOneShift';
import { useShiftActions } from '@/contexts/shifts/useShiftActions';
import { useServerNow } from '@/contexts/data/useServerNow';

import { NoShift } from '../NoShift';
import type { ShiftRoutes } from '../routes';
import { ActionBar } from './ActionBar';
import { EventSectionList } from './EventSectionList';
import { PageWithout } from './PageWithout';
import { PatientTrackingSection } from './PatientTrackingSection';
import { maySeeAllShifts } from './rights';
import { ShiftActionList } from './ShiftActionList';
import { ShiftTeamSection } from './ShiftTeamSection';

type Opening = Pick<ShiftRoutes['EventPage'], 'shiftId' | 'shift' | 'autoCheckout'>;

export function ShiftPage({ shiftId, shift: given, autoCheckout = false }: Opening) {
  const ofAnybody = maySeeAllShifts(useAuth().userProfile);
  const { shift, ...reading } = useOneShift(shiftId, { shift: given, ofAnybody });
  const refreshing = useRefresh(reading.refresh);
  if (shift) return <ShownShift shift={shift} autoCheckout={autoCheckout} {...refreshing} />;
  return (
    <PageWithout>
      <NoShift {...reading} />
    </PageWithout>
  );
}

interface ShownShiftProps extends ReturnType<typeof useRefresh> {
  shift: Shift;
  autoCheckout: boolean;
}

function ShownShift({ shift, autoCheckout, isRefreshing, refresh }: ShownShiftProps) {
  const { navigate } = useNavigation();
  const { user } = useAuth();
  const { oldSince } = useShift();
  const { phase, unlocked, locked } = useEventPageState(shift);
  const { data: event } = useLoaded(shift.eventId ? eventOf(shift.eventId) : null);
  const [openSheet, setOpenSheet] = useState<'directions' | 'on my way' | null>(null);

  // Somebody else's shift can only be read here.
  const isOwn = shift.providerId === user?.userId;
  const isAtWork = isOwn && phase === 'active';
  const charts = useLoaded(isAtWork && shift.eventId ? myOpenCharts(shift.providerId!, shift.eventId) : null);
  const openCharts = (isAtWork && charts.data) || 0;
  const canCheckOut = isCheckOutDue(shift, useServerNow());
  const areChartsCounted = charts.data !== undefined || charts.failed || !shift.eventId;
  const actions = useShiftActions(shift, 'page', openCharts);
  useOnce(autoCheckout && isAtWork && areChartsCounted && openCharts === 0, () => void actions.checkOut());

  return (
    <>
      <EventPageFrame
        place={shift}
        onDirections={placeOf(shift) && (() => setOpenSheet('directions'))}
        oldSince={isOwn ? oldSince : null}
        refresh={refresh}
        isRefreshing={isRefreshing}
        first={
          <>
            <EventSummaryCard shift={shift} />
            <ShiftDetailsSection shift={shift} />
            <ShiftActionList shift={shift} />
          </>
        }
        footer={
          isOwn && (
            <ActionBar
              shift={shift}
              phase={phase}
              actionLoading={actions.isBusy}
              canCheckOut={canCheckOut}
              activeChartCount={openCharts}
              onMarkInRoute={() => setOpenSheet('on my way')}
              onCheckIn={() => void actions.checkIn()}
              onCheckOut={() => void actions.checkOut()}
              onReturnToDashboard={() => navigate('Main', { screen: 'DashboardTab' })}
              onWrapUp={() => navigate('ShiftWrapUp', { shiftId: shift.shiftId, eventId: shift.eventId })}
            />
          )
        }
      >
        <PatientTrackingSection shift={shift} unlocked={unlocked} locked={locked} />
        {event && (
          <Section title="Event Chats">
            <EventChatList
              supabaseEventId={event.hostedId}
              onPressChat={({ threadId, name }) =>
                navigate('Conversation', { threadId, threadName: name, threadType: 'event' })
              }
            />
          </Section>
        )}
        <EventSectionList shift={shift} unlocked={unlocked} eventUseCad={event?.usesCad ?? false} />
        <ShiftTeamSection shift={shift} />
        {isAtWork && !canCheckOut && areChartsCounted && openCharts === 0 && (
          <Button
            kind="secondary"
            icon="log-out-outline"
            label="Check Out Early"
            accessibilityLabel="Check out early"
            disabled={actions.isBusy}
            onPress={() => void actions.checkOut()}
          />
        )}
      </EventPageFrame>

      <ShiftSheets
        shift={shift}
        open={openSheet}
        isBusy={actions.isBusy}
        onClose={() => setOpenSheet(null)}
        onSetOut={(choice) => void actions.setOut(choice)}
      />
    </>
  );
}

/** Calls `run` as soon as `isTime`, and only once. */
function useOnce(isTime: boolean, run: () => void): void {
  const isDone = useRef(false);
  const start = useEffectEvent(run);
  useEffect(() => {
    if (!isTime || isDone.current) return;
    isDone.current = true;
    start();
  }, [isTime]);
}
