import type { Routes } from '@/lib/navigation/routes';

import { MoreScreen } from './MoreScreen';
import { MyTasksScreen } from './tasks/MyTasksScreen';
import { TaskEditorScreen } from './tasks/TaskEditorScreen';

/** This area's screens in the tab "Resources". */
export type DashboardTools = {
  MoreRoot: undefined;
  MyTasks: undefined;
  /** Without an id for a new task. */
  TaskEditor: { taskId?: string } | undefined;
};

export const dashboardTools: Routes<DashboardTools> = {
  MoreRoot: { getComponent: () => MoreScreen },
  MyTasks: { getComponent: () => MyTasksScreen },
  TaskEditor: { getComponent: () => TaskEditorScreen },
};
