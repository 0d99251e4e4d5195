import { coming } from '@/components/screen/coming';
import type { Routes } from '@/lib/navigation/routes';

import { MoreScreen } from './MoreScreen';

/** In the tab "Resources". */
export type DashboardTools = {
  MoreRoot: undefined;
  MyTasks: undefined;
  /** Without an id for a new task. */
  TaskEditor: { taskId?: string } | undefined;
};

export const dashboardTools: Routes<DashboardTools> = {
  MoreRoot: { getComponent: () => MoreScreen },
  MyTasks: { getComponent: coming },
  TaskEditor: { getComponent: coming },
};
