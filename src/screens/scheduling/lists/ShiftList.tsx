/*
 * Frames the screens that list shifts and draws the single shifts in them. The frame takes one
 * element as its body and adds a header, whose "Add Shift" button opens CreateShift without
 * params. The card of a shift leads to that shift's admin page.
 */
import { useNavigation } from '@react-navigation/native';
import type { ReactElement } from 'react';

import type { AdminShift } from '@/api/scheduling/shifts/adminShifts';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { ShiftCard } from '@/components/shifts/cards/ShiftCard';

/** The frame of a screen that lists shifts, with a button to add one. */
export function ShiftListScreen({
  title,
  subtitle,
  children,
}: {
  title: string;
  subtitle?: string;
  /**
   * One element, which has to do its own scrolling, since the frame is drawn with
   * `scroll={false}`.
   */
  children: ReactElement;
}) {
  const { goBack, navigate } = useNavigation();
  return (
    <Screen
      scroll={false}
      maxWidth={FRAME_WIDTHS.wide}
      header={
        <ScreenHeader
          title={title}
          subtitle={subtitle}
          onBack={goBack}
          rightIcon="add"
          rightLabel="Add Shift"
          onRightPress={() => navigate('CreateShift')}
        />
      }
    >
      {children}
    </Screen>
  );
}

/** A shift in a list. A tap opens its page for schedulers. */
export function ListedShift({ shift }: { shift: AdminShift }) {
  const { navigate } = useNavigation();
  // Only these two fields become params of the page. The card gets the whole shift through the
  // spread.
  const { shiftId, providerName } = shift;
  return (
    <ShiftCard
      variant="admin"
      {...shift}
      timeZone={shift.eventTimeZone}
      onPress={() => navigate('AdminShiftDetail', { shiftId, providerName })}
    />
  );
}
