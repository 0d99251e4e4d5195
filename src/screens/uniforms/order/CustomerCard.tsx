/*
 * Shows who placed an order and offers two ways to reach that person: a direct chat, and a sheet
 * with their nearest shifts. Both depend on the customer's `bubbleUserId`, and each handles its
 * absence in its own way. The chat is looked up or created only when the button is pressed. The
 * shifts are read by the content of the sheet, so the card itself loads nothing for them.
 */
import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';

import { findOrCreateDM } from '@/api/chat/channels';
import { getChatUserByBubbleId } from '@/api/chat/chatUsers';
import { getUserShifts } from '@/api/shifts/queries';
import type { Shift } from '@/api/shifts/shift';
import type { OrderCustomer } from '@/api/uniforms/order';
import { getStateById } from '@/api/usStates';
import { Column, Disc, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import { Section } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { TouchableCard } from '@/components/basics/TouchableCard';
import type { ColorValue } from '@/components/basics/useColor';
import { useSending } from '@/components/forms/useSending';
import { DraggableSheet } from '@/components/overlays/DraggableSheet';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { LegacyUserId } from '@/lib/ids';
import { formatDateTime24Full } from '@/lib/time/time24';
import { showAlert } from '@/services/alert';
import type { Read } from '@/services/data/reads';
import { colors } from '@/theme/tokens';

/** The buyer of an order, and how to reach them. */
export function CustomerCard({ customer }: { customer: OrderCustomer }) {
  // The name, the email and the state may all be missing. The disc then shows "?", the name reads
  // "Unknown", and the line below falls back to "Staff" with no state before it.
  const { fullName, email, homeStateId, bubbleUserId } = customer;
  const { user } = useAuth();
  const { isSending, message } = useMessage(customer);
  // The sheet receives the customer while this is true and null otherwise. Its content uses the
  // customer that the sheet hands back as `shown`, not the one from the card.
  const [isOpen, setOpen] = useState(false);
  const state = homeStateId && getStateById(homeStateId)?.abbreviation;
  return (
    <Card gap="md">
      <Row gap="md">
        <Disc aria-hidden size={48} background={colors.hvRed}>
          <Text size="heading" weight="bold" color={colors.white} allowFontScaling={false}>
            {fullName?.[0]?.toUpperCase() ?? '?'}
          </Text>
        </Disc>
        <Column fill gap={2}>
          <Text size="action" weight="semiBold">
            {fullName ?? 'Unknown'}
          </Text>
          <Text size="label" color="textSecondary">
            {[state, email ?? 'Staff'].filter(Boolean).join(' · ')}
          </Text>
        </Column>
      </Row>
      <Row wrap gap="sm">
        {/* Users can't write to themselves. */}
        {bubbleUserId !== user?.userId && (
          <Button
            kind="secondary"
            icon="chatbubble-outline"
            label="Message"
            accessibilityLabel="Message customer"
            busy={isSending}
            onPress={message}
          />
        )}
        <Button
          kind="secondary"
          icon="calendar-outline"
          label="Shifts"
          accessibilityLabel="View customer shifts"
          onPress={() => setOpen(true)}
        />
      </Row>
      <DraggableSheet
        source={isOpen ? customer : null}
        keyOf={() => 'shifts'}
        stops={['70%', '95%']}
        onClose={() => setOpen(false)}
      >
        {(shown) => <CustomerShifts customer={shown} onLeave={() => setOpen(false)} />}
      </DraggableSheet>
    </Card>
  );
}

/**
 * Supplies the press handler of the message button along with its busy state. Opening a chat takes
 * two steps, finding the buyer's chat account and then the thread with them, and both run under
 * one sending state.
 */
function useMessage({ bubbleUserId, fullName }: OrderCustomer) {
  const { navigate } = useNavigation();
  const { user } = useAuth();
  const { isSending, run } = useSending();

  function message() {
    // Checked before anything is sent: without the buyer's id there is nobody to look up, and
    // without a chat token the signed-in user has no chat.
    if (!bubbleUserId || !user?.chatToken) {
      return showAlert('Unavailable', 'Chat is not available right now.');
    }
    void run(
      async () => {
        // The chat has its own user ids, so the buyer's id must first be translated;
        // `findOrCreateDM` takes the id of the chat user. A buyer without a chat account gets a
        // specific message here, apart from the general failure text, and false is returned
        // because there is no thread to open.
        const person = await getChatUserByBubbleId(bubbleUserId);
        if (person) return (await findOrCreateDM(person.id)).threadId;
        showAlert('Not Found', 'This employee does not have a chat account yet.');
        return false;
      },
      {
        failureTitle: 'Error',
        failureMessage: 'Failed to open DM.',
        // Receives the thread id returned above. The buyer's name becomes the conversation's
        // title, or "Employee" if it is unknown.
        then: (threadId) =>
          navigate('Conversation', { threadId, threadName: fullName ?? 'Employee', threadType: 'dm' }),
      },
    );
  }
  return { isSending, message };
}

/**
 * A missing entry means that no such shift was found, which is a normal result and not a failure.
 */
interface NearShifts {
  current?: Shift;
  upcoming?: Shift;
  past?: Shift;
}

/**
 * Describes how to read the three shifts of one user. The user id is part of the name, so the
 * reads for two buyers don't share one.
 */
const nearShifts = (userId: LegacyUserId): Read<NearShifts> => ({
  name: ['shifts', 'near', userId],
  async load() {
    // The three requests run side by side, and `Promise.all` returns their results in the order of
    // the filters, on which the destructuring relies: reorder both together. Only the first shift
    // of each result is taken, and an empty result leaves its entry undefined. If one request
    // fails, the whole load fails.
    const [[current], [upcoming], [past]] = (await Promise.all(
      (['current', 'upcoming', 'past'] as const).map((filter) => getUserShifts(userId, filter, 1)),
    )) as [Shift[], Shift[], Shift[]];
    return { current, upcoming, past };
  },
});

/** The buyer's current, next and last shift, which tell a manager where to meet them. */
function CustomerShifts({ customer, onLeave }: { customer: OrderCustomer; onLeave: () => void }) {
  const { navigate } = useNavigation();
  const { bubbleUserId, fullName } = customer;
  // A buyer without a user id has no shifts to ask for, so nothing is read.
  const loaded = useLoaded(bubbleUserId ? nearShifts(bubbleUserId) : null);
  const { data } = loaded;
  // The empty object makes a buyer without an id look like one without shifts: three times "None"
  // and the closing remark. Passing `data` on in that case would leave `NotLoaded` on view, though
  // no load was ever started. For other buyers, undefined data means that the shifts aren't there
  // yet or couldn't be loaded.
  const shifts = bubbleUserId ? data : {};
  // Closes the sheet before leaving for the event, because its open state belongs to the card and
  // would otherwise still be set when the manager comes back.
  const open = (shiftId: string) => {
    onLeave();
    navigate('EventPage', { shiftId });
  };
  return (
    <>
      <Text size="title" weight="bold" heading={1}>
        {fullName ? `${fullName.split(' ')[0]}'s Shifts` : 'Shifts'}
      </Text>
      {shifts ? (
        <>
          <NearShift title="Current Shift" color="success" shift={shifts.current} onOpen={open} isCurrent />
          <NearShift title="Upcoming Shift" color="alert" shift={shifts.upcoming} onOpen={open} />
          <NearShift title="Most Recent Shift" color="textSecondary" shift={shifts.past} onOpen={open} />
          {!shifts.current && !shifts.upcoming && !shifts.past && (
            <Text color="textSecondary">No shift history found for this employee.</Text>
          )}
        </>
      ) : (
        <NotLoaded {...loaded} />
      )}
      <Button kind="plain" label="Close" onPress={onLeave} />
    </>
  );
}

interface NearShiftProps {
  title: string;
  color: ColorValue;
  shift: Shift | undefined;
  /**
   * Adds the facility's name, which is shown for the shift that is going on now.
   */
  isCurrent?: boolean;
  onOpen: (shiftId: string) => void;
}

/**
 * The heading stays even without a shift, with "None" below it, so the three sections keep their
 * places.
 */
function NearShift({ title, color, shift, isCurrent, onOpen }: NearShiftProps) {
  // Computed before it is known whether there is a shift, hence the optional access. A missing
  // time becomes blank text, and the dash between start and end remains.
  const times = [shift?.startDate, shift?.endDate].map((time) => (time ? formatDateTime24Full(time) : ''));
  return (
    <Section title={title} color={color}>
      {shift ? (
        <TouchableCard background="card" onPress={() => onOpen(shift.shiftId)}>
          <Column gap={2}>
            <Text weight="semiBold">{shift.eventName}</Text>
            <Text size="label" color="textSecondary">
              {times.join(' — ')}
            </Text>
            {isCurrent && shift.facilityName ? <Text size="label">{shift.facilityName}</Text> : null}
          </Column>
        </TouchableCard>
      ) : (
        <Text color="textSecondary" style={{ fontStyle: 'italic' }}>
          None
        </Text>
      )}
    </Section>
  );
}
