/** What an iPhone's lock screen can show of the running shift. */
export interface ShiftActivity {
  shiftId: string;
  eventName: string;
  facilityName: string;
  venueName?: string;
  endDate: string;
  clockInTime?: string;
}

/** Shows the running shift on the lock screen. Each function returns whether it could. */
interface LiveActivity {
  startShiftActivity(shift: ShiftActivity): Promise<boolean>;
  updateShiftActivity(shift: ShiftActivity): Promise<boolean>;
  endShiftActivity(): Promise<boolean>;
  endAllShiftActivities(): Promise<boolean>;
}

const unavailable = async () => false;

/** Does nothing: the app has no code for the lock screen yet. */
export const liveActivity: LiveActivity = {
  startShiftActivity: unavailable,
  updateShiftActivity: unavailable,
  endShiftActivity: unavailable,
  endAllShiftActivities: unavailable,
};
