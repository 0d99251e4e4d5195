/*
 * Shows an event's tools to somebody without a shift in it, once their rights and the event are
 * known. The rights come first, because the event is requested only after access is allowed. Each
 * state that can't show the tools returns early, and the last part builds one place object that
 * the frame and the sections share.
 */
import { eventOf } from '@/api/events/facts';
import { TRAINING_EVENT_NAME } from '@/api/events/training';
import { UNLOCKED_BY_PHASE } from '@/api/shifts/eventPage';
import { EventPageFrame } from '@/components/shifts/EventPageFrame';
import { ErrorState } from '@/components/states/ErrorState';
import { LoadingState } from '@/components/states/LoadingState';
import { Notice } from '@/components/states/Notice';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAccessGuard } from '@/contexts/session/useAccessGuard';

import { EventSectionList } from './EventSectionList';
import { PageWithout } from './PageWithout';
import { mayChart, PatientTrackingSection } from './PatientTrackingSection';
import { mayOpenEvents } from './rights';

interface EventOnlyPageProps {
  eventId: string;
  /** The event's name, if the screen before knows it. */
  eventName?: string;
}

/**
 * There is no shift whose phase could decide, so the page unlocks what an active shift would.
 */
const UNLOCKED = UNLOCKED_BY_PHASE.active;

/** Leads event staff to the tools of an event in which they have no shift. */
export function EventOnlyPage({ eventId, eventName }: EventOnlyPageProps) {
  const access = useAccessGuard((profile) => mayOpenEvents(profile) || profile.betaTester);
  // Passing null asks for no event as long as access isn't allowed.
  const { data: event, failed, ...reading } = useLoaded(access.allowed ? eventOf(eventId) : null);

  if (access.unanswered || failed) {
    // Repeats the step that went wrong: the event's load if that failed, otherwise the question
    // about rights.
    const onRetry = failed ? reading.refresh : access.askAgain;
    return (
      <PageWithout>
        <ErrorState onRetry={onRetry} retrying={reading.isRefreshing} />
      </PageWithout>
    );
  }
  // Beta testers may open only the training event.
  const isBeyond = event && !mayOpenEvents(access.profile!) && event.eventName !== TRAINING_EVENT_NAME;
  // Nobody is refused while the rights are still loading; that case goes on to the loading state
  // below.
  if ((!access.loading && !access.allowed) || isBeyond) {
    return (
      <PageWithout>
        <Notice icon="lock-closed" title="Access restricted to Level 4+ Event Ops staff." />
      </PageWithout>
    );
  }
  if (event === undefined) {
    return (
      <PageWithout>
        <LoadingState />
      </PageWithout>
    );
  }
  // Null means that there is no such event, while undefined above means that the answer is still
  // to come.
  if (event === null) {
    return (
      <PageWithout>
        <Notice icon="calendar-outline" title="Event not found." />
      </PageWithout>
    );
  }
  // The loaded name wins over the one from the screen before, and an empty text stands in if both
  // are missing.
  const place = {
    eventId,
    eventName: event.eventName ?? eventName ?? '',
    venueName: event.venueName ?? undefined,
    address: event.venueAddress ?? undefined,
    latitude: event.venuePin?.lat,
    longitude: event.venuePin?.lng,
  };
  return (
    <EventPageFrame
      {...reading}
      place={place}
      first={
        mayChart(access.profile) && <PatientTrackingSection shift={place} unlocked={UNLOCKED} locked={[]} />
      }
    >
      <EventSectionList shift={place} unlocked={UNLOCKED} eventUseCad={event.usesCad} />
    </EventPageFrame>
  );
}
