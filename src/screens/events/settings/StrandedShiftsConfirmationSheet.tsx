import { useState } from 'react';
import { FlatList } from 'react-native';

import type { AdminShift } from '@/api/scheduling/shifts/adminShifts';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { ButtonPair } from '@/components/basics/ButtonPair';
import { Icon } from '@/components/basics/Icon';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { RisingSheet } from '@/components/overlays/RisingSheet';
import { useAuth } from '@/contexts/session/AuthProvider';
import { countOf } from '@/lib/text/countOf';
import { formatDateShort, formatTime24, formatTimeRange24 } from '@/lib/time/time24';
import type { Zone } from '@/lib/time/zoneTime';
import { toggledIn } from '@/lib/toggled';

import type { StrandedPrompt } from './useEventSettings';

interface SheetProps {
  /** Null while there is nothing to decide. */
  prompt: StrandedPrompt | null;
  timeZone: Zone;
  /** Takes the ids of the shifts to delete. */
  onDecide: (shiftIds: readonly string[]) => void;
  onCancel: () => void;
}

/** Asks what is to become of shifts that an event's new dates leave outside. */
export function StrandedShiftsConfirmationSheet({ prompt, onCancel, ...decision }: SheetProps) {
  return (
    <RisingSheet visible={prompt !== null} onClose={onCancel}>
      {prompt && <Decision prompt={prompt} onCancel={onCancel} {...decision} />}
    </RisingSheet>
  );
}

function Decision({ prompt, timeZone, onDecide, onCancel }: SheetProps & { prompt: StrandedPrompt }) {
  const mayDelete = useAuth().userProfile?.scheduling === true;
  const { field, shifts } = prompt;
  const assigned = shifts.filter(({ providerId }) => providerId);
  const unfilled = shifts.filter(({ providerId }) => !providerId);
  const [ticked, setTicked] = useState<ReadonlySet<string>>(
    () => new Set(mayDelete ? unfilled.map(({ shiftId }) => shiftId) : []),
  );
  return (
    <Column pad="md" gap="md" style={{ flexShrink: 1 }}>
      <Row gap="sm">
        <Icon name="warning" size={24} color="alert" />
        <Text fill size="title" weight="bold" heading={1}>
          Shifts fall outside the event
        </Text>
      </Row>
      <Text color="textSecondary">
        {`Changing the ${field === 'start_date' ? 'start date' : 'end date'} leaves ${countOf(shifts.length, 'shift')} outside the event. Choose what happens before the change applies.`}
      </Text>
      {/* A long event may leave hundreds of shifts outside. */}
      <FlatList
        data={[...unfilled, ...assigned]}
        extraData={ticked}
        keyExtractor={({ shiftId }) => shiftId}
        renderItem={({ item: shift }) => (
          <Column gap="sm">
            {shift === unfilled[0] && <SectionTitle title={`Unfilled (${unfilled.length})`} />}
            {shift === assigned[0] && <SectionTitle color="alert" title={`Assigned (${assigned.length})`} />}
            {shift === assigned[0] && mayDelete && (
              <Text size="label" color="textSecondary">
                {"Deleting removes the provider's assignment and notifies them. Tick each one to confirm."}
              </Text>
            )}
            <ShiftRow
              shift={shift}
              timeZone={timeZone}
              isTicked={ticked.has(shift.shiftId)}
              onPress={mayDelete ? () => setTicked(toggledIn(ticked, shift.shiftId)) : undefined}
            />
          </Column>
        )}
        style={{ flexShrink: 1 }}
        contentContainerStyle={{ gap: 8 }}
      />
      {mayDelete && (
        <Button
          kind="destructive"
          label={`Delete (${ticked.size})`}
          disabled={ticked.size === 0}
          onPress={() => onDecide([...ticked])}
        />
      )}
      <ButtonPair>
        <Button kind="secondary" label="Cancel" onPress={onCancel} />
        <Button kind="secondary" label="Keep all" onPress={() => onDecide([])} />
      </ButtonPair>
    </Column>
  );
}

interface ShiftRowProps {
  shift: AdminShift;
  timeZone: Zone;
  isTicked: boolean;
  /** Absent if the user may not delete shifts. */
  onPress?: () => void;
}

function ShiftRow({ shift, timeZone, isTicked, onPress }: ShiftRowProps) {
  const { shiftType, providerId, providerName, status, startDate, endDate } = shift;
  const who = providerId ? providerName || 'Assigned' : status;
  const times = endDate
    ? formatTimeRange24(startDate, endDate, timeZone, '–')
    : formatTime24(startDate, timeZone);
  return (
    <Touchable
      accessibilityRole={onPress ? 'checkbox' : 'text'}
      aria-checked={onPress && isTicked}
      disabled={!onPress}
      disabledOpacity={1}
      onPress={onPress}
    >
      <Row background="card" border radius="md" pad={12} gap={12}>
        {onPress && (
          <Icon
            name={isTicked ? 'checkbox' : 'square-outline'}
            size={24}
            color={isTicked ? 'destructive' : 'iconSecondary'}
          />
        )}
        <Column fill gap={2}>
          <Text weight="semiBold">{[shiftType || 'Shift', who].filter(Boolean).join(' · ')}</Text>
          <Text size="label" color="textSecondary">
            {`${formatDateShort(startDate, timeZone)} · ${times}${timeZone ? '' : ' (local)'}`}
          </Text>
        </Column>
      </Row>
    </Touchable>
  );
}
