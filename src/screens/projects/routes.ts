/*
 * Ties the names of the project screens to their parameters and components. Each component is
 * reached through a function, so it is read only when asked for. ProjectDetailScreen imports
 * ProjectRoutes as a type, which is erased, so the two files form no cycle at run time.
 */
import type { Routes } from '@/lib/navigation/routes';

import { HVIVAppointmentDetailScreen } from './HVIVAppointmentDetailScreen';
import { NewRequestScreen } from './NewRequestScreen';
import { ProjectDetailScreen } from './ProjectDetailScreen';
import { ProjectHubScreen } from './ProjectHubScreen';

export type ProjectRoutes = {
  HVIVAppointmentDetail: { appointmentId: string };
  ProjectDetail: { projectId: string };
  NewRequest: undefined;
};

/** Screens in the tab "Resources". */
export type ProjectTools = { ProjectHub: undefined };

export const projectRoutes: Routes<ProjectRoutes> = {
  HVIVAppointmentDetail: { getComponent: () => HVIVAppointmentDetailScreen },
  ProjectDetail: { getComponent: () => ProjectDetailScreen },
  NewRequest: { getComponent: () => NewRequestScreen },
};

export const projectTools: Routes<ProjectTools> = { ProjectHub: { getComponent: () => ProjectHubScreen } };
