import type { Shift } from '@/api/shifts/shift';
import type { OnMyWayChoice } from '@/api/shifts/travel';
import { colors } from '@/theme/tokens';

import { NavigationSheet } from '../maps/NavigationSheet';

import { OnMyWaySheet } from './OnMyWaySheet';

type PlacedShift = Pick<Shift, 'eventName' | 'venueName' | 'latitude' | 'longitude'>;

interface ShiftSheetsProps {
  shift: PlacedShift & Pick<Shift, 'startDate' | 'timeZone'>;
  open: 'directions' | 'on my way' | null;
  /** While an action on the shift is being sent. */
  isBusy: boolean;
  onClose: () => void;
  onSetOut: (choice: OnMyWayChoice) => void;
}

/** The sheets about the way to a shift, for the shift's card and its page. */
export function ShiftSheets({ shift, open, isBusy, onClose, onSetOut }: ShiftSheetsProps) {
  const place = placeOf(shift);
  return (
    <>
      {place && (
        <NavigationSheet
          visible={open === 'directions'}
          onClose={onClose}
          sheetTitle="Get Directions"
          label="SHIFT VENUE"
          {...place}
          accentColor={colors.hvRed}
          apps={['appleMaps', 'googleMaps', 'waze', 'what3Words']}
        />
      )}
      <OnMyWaySheet
        visible={open === 'on my way'}
        eventName={shift.eventName}
        scheduledStart={shift.startDate}
        timeZone={shift.timeZone}
        acting={isBusy}
        onClose={onClose}
        onConfirm={(choice) => {
          onClose();
          onSetOut(choice);
        }}
      />
    </>
  );
}

/** The shift's place as a destination; undefined if its position isn't known. */
export function placeOf({ latitude, longitude, venueName, eventName }: PlacedShift) {
  // Zero stands for a position that nobody entered.
  if (!latitude || !longitude) return undefined;
  return {
    title: venueName || eventName || 'Destination',
    subtitle: venueName && eventName !== venueName ? eventName : null,
    location: { lat: latitude, lng: longitude },
  };
}
