/*
 * Loads the open interview slots, lets the user tick them, and then saves in one of two ways:
 * request mode passes all chosen slots to requestInterview, while direct mode books a single one
 * with scheduleInterviewDirect. Taps change the picked state, and chosen narrows that to the slots
 * worth sending on each render. The button, the marks in the list and the save read chosen and not
 * picked, so what is counted, shown and sent can't differ. A slot added through the inline form is
 * picked at once, by the same rule as a tap.
 */
import { useState } from 'react';

import { formatSlotFull } from '@/api/recruitment/formats';
import { availableSlots, requestInterview, scheduleInterviewDirect } from '@/api/recruitment/interviews';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { useSave } from '@/components/forms/useSave';
import { ChoiceList } from '@/components/lists/ChoiceList';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';
import { colors } from '@/theme/tokens';

import type { RecruitmentRoutes } from '../routes';
import { NewSlotForm, nextSlot } from './NewSlotForm';

const TEXTS = {
  request: {
    title: 'Request Availability',
    guidance: 'Pick one or more slots to offer. The candidate gets an email with a booking link.',
  },
  direct: { title: 'Schedule Interview', guidance: 'Pick a single slot to book immediately.' },
};

/** Offers an applicant free times by e-mail, or books one at once. */
export function RequestInterviewScreen({
  route,
  navigation,
}: ScreenProps<RecruitmentRoutes, 'RecruitmentRequestInterview'>) {
  const { candidateId, candidateName, mode } = route.params;
  const isRequest = mode === 'request';
  const slots = useLoaded(availableSlots);
  // Ids in the order of the taps. It may still hold ids that have vanished from the loaded slots,
  // so read chosen wherever the selection matters.
  const [picked, setPicked] = useState<readonly string[]>([]);
  // Set just before a direct booking and not reset afterwards. If the list reloads without the
  // slot because this very booking took it, the id still passes the filter below, and a second
  // press sends the same slot again.
  const [booking, setBooking] = useState<string | null>(null);
  const [isAdding, setAdding] = useState(false);
  // Held here and not in the form, so the times entered survive closing the form with Cancel and
  // opening it again.
  const [newSlot, setNewSlot] = useState(nextSlot);
  // Times that somebody else has booked meanwhile are dropped, but not the one that is being booked here: its answer may
  // have got lost.
  const chosen = picked.filter((id) => id === booking || slots.data?.some((slot) => slot.id === id));
  // Only the request is sent with the key; a direct booking is identified by its candidate and
  // slot alone.
  const { save, isSending } = useSave(
    async (key) => {
      if (isRequest) return requestInterview(candidateId, chosen, key);
      // The first entry exists because the button is disabled while nothing is chosen. The id is
      // stored before the call starts, so a reload during the call already finds it.
      setBooking(chosen[0]!);
      return scheduleInterviewDirect(candidateId, chosen[0]!);
    },
    {
      entry: [chosen, setPicked],
      draftKey: isRequest ? `interview times for ${candidateId}` : undefined,
      hasChanges: false,
      failureTitle: isRequest ? 'Not sent' : 'Not scheduled',
      failureMessage: 'Something went wrong.',
      then: navigation.goBack,
    },
  );

  // A second tap on a slot removes it in both modes. With a picked, tapping b gives [a, b] in
  // request mode but [b] in direct mode, which keeps a direct booking to one slot.
  function pick(id: string) {
    if (picked.includes(id)) setPicked(picked.filter((other) => other !== id));
    else setPicked(isRequest ? [...picked, id] : [id]);
  }
  return (
    <Screen
      scroll={false}
      header={<ScreenHeader title={TEXTS[mode].title} subtitle={candidateName} onBack={navigation.goBack} />}
      footer={
        <>
          <Button
            label={isRequest ? `Send availability email (${chosen.length})` : 'Schedule interview'}
            busy={isSending}
            disabled={chosen.length === 0}
            onPress={() => void save()}
          />
          {isRequest && (
            <Text size="note" align="center" color="textSecondary">
              {`This emails ${candidateName || 'the candidate'} immediately.`}
            </Text>
          )}
        </>
      }
    >
      <ChoiceList
        {...slots}
        keyOf={({ id }) => id}
        choiceOf={({ startTime, endTime, notes, interviewer }) => ({
          title: formatSlotFull(startTime, endTime),
          hint: [interviewer, notes].filter(Boolean).join(' · ') || undefined,
          color: colors.hvBlue,
          disabled: isSending,
        })}
        isOneOfMany
        isChosen={({ id }) => chosen.includes(id)}
        onChoose={({ id }) => pick(id)}
        failedTitle="Could not load interview slots."
        empty={<EmptyState icon="calendar-outline" title="No open slots. Add one above to continue." />}
      >
        <Column gap="sm">
          <Text color="textSecondary">{TEXTS[mode].guidance}</Text>
          {isAdding ? (
            <NewSlotForm
              times={newSlot}
              onChange={setNewSlot}
              onAdded={(id) => {
                // The new id enters chosen, and so the button's count, only once the loaded slots
                // contain it.
                setPicked(isRequest ? [...picked, id] : [id]);
                setAdding(false);
              }}
              onCancel={() => setAdding(false)}
            />
          ) : (
            <TextButton
              label="+ Add a slot"
              onPress={() => setAdding(true)}
              style={{ alignSelf: 'flex-start' }}
            />
          )}
        </Column>
      </ChoiceList>
    </Screen>
  );
}
