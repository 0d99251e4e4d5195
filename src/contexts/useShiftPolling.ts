import { useEffect, useEffectEvent, useRef } from 'react';
import { AppState } from 'react-native';

import type { Shift } from '../api/shifts/shift';
import { getMsUntilShiftStart } from '../api/shifts/timing';

const MINUTE_MS = 60_000;
const SOON_MS = 30 * MINUTE_MS;
const LEAST_GAP_MS = 5_000;

export const POLL_INTERVALS = {
  FOREGROUND_NO_SHIFT: MINUTE_MS,
  FOREGROUND_SHIFT_SOON: MINUTE_MS / 2,
  FOREGROUND_CHECKED_IN: MINUTE_MS,
};
