import { createContext, useContext, useState, type ReactNode } from 'react';

import type { Shift } from '@/api/shifts/shift';
import type { OnMyWayChoice } from '@/api/shifts/travel';
import { useShiftActions } from '@/contexts/shifts/useShiftActions';
import { colors } from '@/theme/tokens';

import { NavigationSheet } from '../maps/NavigationSheet';

import { OnMyWaySheet } from './OnMyWaySheet';

type PlacedShift = Pick<Shift, 'eventName' | 'venueName' | 'latitude' | 'longitude'>;

type Sheet = 'directions' | 'on my way';

interface ShiftSheetsProps {
  shift: PlacedShift & Pick<Shift, 'startDate' | 'timeZone'>;
  open: Sheet | null;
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

interface CardSheetsValue {
  openSheet: (sheet: Sheet, shift: Shift) => void;
  /** The shift for which an "I'm on my way" is being sent. */
  setsOutFor: Shift['shiftId'] | null;
}

const CardSheetsContext = createContext<CardSheetsValue | null>(null);

/**
 * Holds the sheets that the shifts' cards inside it open. A sheet stays open when the cards are laid out anew, as when
 * somebody turns a tablet.
 */
export function CardSheets({ children }: { children: ReactNode }) {
  const [shift, setShift] = useState<Shift | null>(null);
  const [open, setOpen] = useState<Sheet | null>(null);
  const { isBusy, setOut } = useShiftActions(shift, 'card');
  function openSheet(sheet: Sheet, ofShift: Shift) {
    setShift(ofShift);
    setOpen(sheet);
  }
  return (
    <CardSheetsContext value={{ openSheet, setsOutFor: isBusy && shift ? shift.shiftId : null }}>
      {children}
      {shift && (
        <ShiftSheets
          shift={shift}
          open={open}
          isBusy={isBusy}
          onClose={() => setOpen(null)}
          onSetOut={(choice) => void setOut(choice)}
        />
      )}
    </CardSheetsContext>
  );
}

export function useCardSheets(): CardSheetsValue {
  const sheets = useContext(CardSheetsContext);
  if (!sheets) throw new Error("A shift's card needs CardSheets around it");
  return sheets;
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
