import { comingScreen } from '../../components/comingScreen';
import type { Routes } from '../../lib/routes';

export type ProjectRoutes = {
  HVIVAppointmentDetail: { appointmentId: string };
  ProjectDetail: { projectId: string };
  NewRequest: undefined;
};

/** In the tab "Resources". */
export type ProjectTools = { ProjectHub: undefined };

export const projectRoutes: Routes<ProjectRoutes> = {
  HVIVAppointmentDetail: { getComponent: comingScreen },
  ProjectDetail: { getComponent: comingScreen },
  NewRequest: { getComponent: comingScreen },
};

export const projectTools: Routes<ProjectTools> = { ProjectHub: { getComponent: comingScreen } };
