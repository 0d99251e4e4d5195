import type { ReactElement } from 'react';

import { SHIFT_TRADES_ENABLED } from '@/api/marketplace/trades';
import type { Shift } from '@/api/shifts/shift';
import type { IconName } from '@/components/basics/Icon';
import type { Appointments } from '@/contexts/projects/useAppointments';
import type { ShiftTrading } from '@/contexts/marketplace/useShiftTrading';

import { OpenShiftsCategory } from './market/OpenShiftsCategory';
import { TradeBoardCategory } from './market/TradeBoardCategory';
import { PastCategory } from './PastCategory';
import { ResponsesCategory } from './responses/ResponsesCategory';
import { UpcomingCategory } from './UpcomingCategory';

/** What each part of the Shifts tab gets. */
export interface CategoryProps {
  /** The shift that the provider is working, or should be. */
  pinned: Shift | null;
  /** The provider's other upcoming shifts, the earliest first. */
  upcoming: Shift[];
  /** The open shifts and the trade board, with the means to answer them. */
  trading: ShiftTrading;
  /** IV therapy appointments: the provider's own, and those that they may accept. */
  appointments: Appointments;
  openShift: (shift: Shift) => void;
  openCategory: (key: string) => void;
  isRefreshing: boolean;
  refresh: () => void;
}

export type Counted = Pick<CategoryProps, 'upcoming' | 'trading' | 'appointments'>;

export interface ShiftsCategory {
  key: string;
  title: string;
  description: string;
  icon: IconName;
  /** The number beside the title. */
  countOf?: (shifts: Counted) => number;
  Content: (props: CategoryProps) => ReactElement | null;
  /** A screen that the first page opens instead of `Content`. */
  screen?: 'MyTimesheets';
}

const TRADE_BOARD: ShiftsCategory = {
  key: 'trade_board',
  title: 'Trade Board',
  description: 'Shifts needing coverage',
  icon: 'people',
  countOf: ({ trading }) => trading.tradeBoard.data?.length ?? 0,
  Content: TradeBoardCategory,
};

/** The parts of the Shifts tab, in their order on its first page. */
export const CATEGORIES: readonly ShiftsCategory[] = [
  {
    key: 'my_upcoming',
    title: 'My Upcoming Shifts',
    description: 'Your scheduled shifts',
    icon: 'calendar',
    countOf: ({ upcoming, appointments }) => upcoming.length + appointments.own.length,
    Content: UpcomingCategory,
  },
  {
    key: 'open_shifts',
    title: 'Open Shifts',
    description: 'Available shifts to request',
    icon: 'briefcase',
    countOf: ({ trading, appointments }) => (trading.openShifts.data?.length ?? 0) + appointments.open.length,
    Content: OpenShiftsCategory,
  },
  ...(SHIFT_TRADES_ENABLED ? [TRADE_BOARD] : []),
  {
    key: 'my_responses',
    title: 'My Responses',
    description: "Shifts you've responded to",
    icon: 'checkmark-done',
    Content: ResponsesCategory,
  },
  {
    key: 'previous_shifts',
    title: 'My Timesheets',
    description: 'Shifts, calls & pay history',
    icon: 'receipt',
    Content: PastCategory,
    screen: 'MyTimesheets',
  },
];
