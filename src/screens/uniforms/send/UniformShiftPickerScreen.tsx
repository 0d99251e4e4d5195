import { recipientShifts } from '@/api/uniforms/shipments';
import { answer } from '@/components/editors/usePicker';
import { ChoiceList } from '@/components/lists/ChoiceList';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';
import { formatDateTime24WithTz } from '@/lib/time/time24';

import { forUniformManagers } from '../access';
import type { UniformRoutes } from '../routes';
import { shiftPicker } from './shiftPicker';

type Props = ScreenProps<UniformRoutes, 'UniformShiftPicker'>;

export const UniformShiftPickerScreen = forUniformManagers(ShiftPicker);

/** Chooses the shift at which a buyer is given their uniforms. */
function ShiftPicker({ route, navigation }: Props) {
  const { recipientBubbleUserId: recipient, fieldKey } = route.params;
  const shifts = useLoaded(recipient ? recipientShifts(recipient) : null);
  return (
    <Screen scroll={false} header={<ScreenHeader title="Choose Shift" onBack={navigation.goBack} />}>
      <ChoiceList
        {...shifts}
        data={recipient ? shifts.data : []}
        keyOf={({ shiftId }) => shiftId}
        failedTitle="Failed to load shifts"
        empty={
          <EmptyState
            icon="calendar-outline"
            title={recipient ? 'No upcoming shifts for this person.' : 'No recipient on this order.'}
          />
        }
        choiceOf={({ eventName, venueName, start, timeZone }) => ({
          title: eventName ?? 'Event',
          hint: [venueName, start ? formatDateTime24WithTz(start, timeZone) : 'Time unknown']
            .filter(Boolean)
            .join(' · '),
        })}
        isChosen={() => false}
        onChoose={(shift) => answer(navigation, shiftPicker, fieldKey, shift)}
      />
    </Screen>
  );
}
