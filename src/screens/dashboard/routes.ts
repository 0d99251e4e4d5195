import { comingScreen } from '../../components/comingScreen';
import type { Routes } from '../../lib/routes';

/** In the tab "Resources". */
export type DashboardTools = {
  MoreRoot: undefined;
  MyTasks: undefined;
  /** Without an id for a new task. */
  TaskEditor: { taskId?: string } | undefined;
};

export const dashboardTools: Routes<DashboardTools> = {
  MoreRoot: { getComponent: () => require('./MoreScreen').MoreScreen },
  MyTasks: { getComponent: comingScreen },
  TaskEditor: { getComponent: comingScreen },
};
