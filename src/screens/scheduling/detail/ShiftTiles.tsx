import { useNavigation } from '@react-navigation/native';
import { Children, type ReactNode } from 'react';
import { useWindowDimensions, View } from 'react-native';

import type { AdminShiftResponse } from '@/api/scheduling/requests/pools';
import { mayAdministerEvents, mayCorrectAttendance } from '@/api/scheduling/rights';
import type { ScheduledShift } from '@/api/scheduling/shifts/shiftPage';
import { Row } from '@/components/basics/Box';
import { AdminActionTile } from '@/components/scheduling/AdminActionTile';
import { Section } from '@/components/basics/SectionTitle';
import { useAuth } from '@/contexts/session/AuthProvider';

import { isCancelled } from './state';
import { useShiftOffice } from './useShiftOffice';

interface ShiftTilesProps {
  shift: ScheduledShift;
  /** Those who would hear that it is gone. */
  responses: AdminShiftResponse[] | undefined;
}

export function ShiftTiles({ shift, responses }: ShiftTilesProps) {
  const { navigate } = useNavigation();
  const { user, userProfile } = useAuth();
  const { isBusy, cancel, resetCheckIn, showMore } = useShiftOffice(shift, responses);
  const { shiftId, eventName, startDate, providerId, providerName, timesheetId, clockInTime } = shift;
  const isOff = isCancelled(shift);
  const correctsAttendance = mayCorrectAttendance(userProfile);

  function edit() {
    const { shiftType, endDate, bubbleStatus: status } = shift;
    navigate('EditShift', {
      ...{ shiftId, eventName, shiftType, status, startDate, endDate, providerId, providerName },
    });
  }

  return (
    <Section title="Actions">
      <Tiles>
        <AdminActionTile icon="create-outline" label="Edit" disabled={isBusy || isOff} onPress={edit} />
        <AdminActionTile
          icon="document-text-outline"
          label="Timesheet"
          accent="blue"
          disabled={!timesheetId}
          onPress={() => timesheetId && navigate('TimesheetDetail', { entryId: timesheetId })}
        />
        <AdminActionTile
          icon="close-circle-outline"
          label="Cancel"
          accent="red"
          disabled={isBusy || isOff}
          onPress={cancel}
        />
        {correctsAttendance && clockInTime && !shift.clockOutTime && (
          <AdminActionTile
            icon="arrow-undo-outline"
            label="Reset Check-In"
            accent="red"
            disabled={isBusy}
            onPress={resetCheckIn}
          />
        )}
        {correctsAttendance && providerId && providerId !== user?.userId && !clockInTime && !isOff && (
          <AdminActionTile
            icon="log-in-outline"
            label="Clock In Provider"
            disabled={isBusy}
            onPress={() =>
              navigate('ManualClockIn', {
                ...{ shiftId, providerName, eventName, timeZone: shift.timeZone, scheduledStart: startDate },
              })
            }
          />
        )}
        {mayAdministerEvents(userProfile) && (
          <AdminActionTile
            icon="ellipsis-horizontal"
            label="More"
            accent="blue"
            disabled={isBusy}
            onPress={showMore}
          />
        )}
      </Tiles>
    </Section>
  );
}

/** The usual four stand in one line; the longer names of a fifth need more room. */
function Tiles({ children }: { children: ReactNode }) {
  const { fontScale } = useWindowDimensions();
  const tiles = Children.toArray(children);
  const perLine = fontScale > 1.3 ? 2 : tiles.length > 4 ? 3 : 4;
  return (
    <Row wrap align="stretch" style={{ margin: -4 }}>
      {tiles.map((tile, index) => (
        <View key={index} style={{ width: `${100 / perLine}%`, padding: 4 }}>
          {tile}
        </View>
      ))}
    </Row>
  );
}
