/*
 * Merges the route tables of the features into one for the "More" tab, passes on the one for the
 * chat tab, and types what each tab takes. The stacks create their screens from these tables, and
 * openInTabs looks names up in them to find the tab to open.
 */
import type { NavigatorScreenParams } from '@react-navigation/native';

import type { Routes } from '@/lib/navigation/routes';
import { adminTools, type AdminTools } from '@/screens/admin/routes';
import { chatTabRoutes, type ChatTabRoutes } from '@/screens/chat/routes';
import { dashboardTools, type DashboardTools } from '@/screens/dashboard/routes';
import { eventTools, type EventTools } from '@/screens/events/routes';
import { fieldOpsTools, type FieldOpsTools } from '@/screens/fieldops/routes';
import { projectTools, type ProjectTools } from '@/screens/projects/routes';
import { schedulingTools, type SchedulingTools } from '@/screens/scheduling/routes';
import { settingsRoutes, type SettingsRoutes } from '@/screens/settings/routes';
import { travelTools, type TravelTools } from '@/screens/travel/routes';
import { uniformTools, type UniformTools } from '@/screens/uniforms/routes';

/** The four tabs of "Main". */
export type TabRoutes = {
  DashboardTab: undefined;
  ShiftsTab:
    | {
        initialCategory?: 'my_upcoming' | 'open_shifts' | 'trade_board' | 'my_responses' | 'previous_shifts';
      }
    | undefined;
  /**
   * A caller may name a nested screen with its params, the shape that inMain builds.
   */
  ChatTab: NavigatorScreenParams<ChatTabRoutes> | undefined;
  MoreTab: NavigatorScreenParams<MoreRoutes> | undefined;
};

/** The stack in the tab "Resources". */
export type MoreRoutes = DashboardTools &
  AdminTools &
  EventTools &
  FieldOpsTools &
  ProjectTools &
  SchedulingTools &
  SettingsRoutes &
  TravelTools &
  UniformTools;

export { chatTabRoutes };

/**
 * On a duplicate name the later table wins. openInTabs looks here before chatTabRoutes, so a name
 * in both opens in "MoreTab".
 */
export const moreRoutes: Routes<MoreRoutes> = {
  ...dashboardTools,
  ...adminTools,
  ...eventTools,
  ...fieldOpsTools,
  ...projectTools,
  ...schedulingTools,
  ...settingsRoutes,
  ...travelTools,
  ...uniformTools,
};
