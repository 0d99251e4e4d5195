import type { IconName } from '@/components/basics/Icon';

import type { TabRoutes } from './routes';

export type TabName = keyof TabRoutes;

interface Tab {
  label: string;
  icon: Extract<IconName, 'speedometer' | 'calendar' | 'headset' | 'apps'>;
  /** Shown in the header, unless the screen in front has a title of its own. */
  title: string;
}

export const tabs: Record<TabName, Tab> = {
  DashboardTab: { label: 'Dashboard', icon: 'speedometer', title: 'Dashboard' },
  ShiftsTab: { label: 'Shifts', icon: 'calendar', title: 'Shifts' },
  ChatTab: { label: 'Comms', icon: 'headset', title: 'Communications' },
  MoreTab: { label: 'Resources', icon: 'apps', title: 'Resources' },
};
