import type { ReactElement } from 'react';

import type { Shift } from '../../../api/shifts/shift';
import type { IconName } from '../../../components/basics/Icon';
import { PastCategory } from './PastCategory';
import { UpcomingCategory } from './UpcomingCategory';

/** What every part of the tab is given. */
export interface CategoryProps {
  /** The shift that the provider works, or should. */
  pinned: Shift | null;
  /** The others that come, the earliest first. */
  upcoming: Shift[];
  openShift: (shift: Shift) => void;
  isRefreshing: boolean;
  refresh: () => void;
}

export interface ShiftsCategory {
  key: string;
  title: string;
  description: string;
  icon: IconName;
  /** Shown beside the title. */
  countOf?: (shifts: Pick<CategoryProps, 'upcoming'>) => number;
  Content: (props: CategoryProps) => ReactElement;
  /** The first page leads to this screen in place of the content, if it is there. */
  screen?: 'MyTimesheets';
}

/** The parts of the Shifts tab, in their order on its first page. Open shifts, trades and responses go between these. */
export const CATEGORIES: readonly ShiftsCategory[] = [
  {
    key: 'my_upcoming',
    title: 'My Upcoming Shifts',
    description: 'Your scheduled shifts',
    icon: 'calendar',
    countOf: ({ upcoming }) => upcoming.length,
    Content: UpcomingCategory,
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
