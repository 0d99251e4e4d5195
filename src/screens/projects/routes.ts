import { coming } from '@/components/screen/coming';
import type { Routes } from '@/lib/navigation/routes';

export type ProjectRoutes = {
  HVIVAppointmentDetail: { appointmentId: string };
  ProjectDetail: { projectId: string };
  NewRequest: undefined;
};

/** In the tab "Resources". */
export type ProjectTools = { ProjectHub: undefined };

export const projectRoutes: Routes<ProjectRoutes> = {
  HVIVAppointmentDetail: { getComponent: coming },
  ProjectDetail: { getComponent: coming },
  NewRequest: { getComponent: coming },
};

export const projectTools: Routes<ProjectTools> = { ProjectHub: { getComponent: coming } };
