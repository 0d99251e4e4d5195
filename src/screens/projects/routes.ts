import { ComingScreen } from '../../components/screen/ComingScreen';
import type { Routes } from '../../lib/navigation/routes';

export type ProjectRoutes = {
  HVIVAppointmentDetail: { appointmentId: string };
  ProjectDetail: { projectId: string };
  NewRequest: undefined;
};

/** In the tab "Resources". */
export type ProjectTools = { ProjectHub: undefined };

export const projectRoutes: Routes<ProjectRoutes> = {
  HVIVAppointmentDetail: { getComponent: () => ComingScreen },
  ProjectDetail: { getComponent: () => ComingScreen },
  NewRequest: { getComponent: () => ComingScreen },
};

export const projectTools: Routes<ProjectTools> = { ProjectHub: { getComponent: () => ComingScreen } };
