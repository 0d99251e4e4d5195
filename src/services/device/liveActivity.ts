/** What a lock screen can tell of the running shift. */
export interface ShiftActivity {
  shiftId: string;
  eventName: string;
  facilityName: string;
  venueName?: string;
  endDate: string;
  clockInTime?: string;
}

/** Mirrors the running shift on the lock screen. Each answers whether it did. */
interface LiveActivity {
  startShiftActivity(shift: ShiftActivity): Promise<boolean>;
  updateShiftActivity(shift: ShiftActivity): Promise<boolean>;
  endShiftActivity(): Promise<boolean>;
  endAllShiftActivities(): Promise<boolean>;
}

const unavailable = async () => false;

/** Android and browsers have none. */
export const liveActivity: LiveActivity = {
  startShiftActivity: unavailable,
  updateShiftActivity: unavailable,
  endShiftActivity: unavailable,
  endAllShiftActivities: unavailable,
};
