/** Features that aren't there yet and whose route says something else than people do. Take a line out with its feature. */
export const COMING_TITLES: Partial<Record<string, string>> = {
  ChatHub: 'Messages',
  ChatSection: 'Messages',
  DispatchLite: 'Dispatch',
  GroupsHub: 'Groups',
  HVIVAppointmentDetail: 'Appointment',
  ProjectDetail: 'Project',
  UnitDetail: 'Unit',
};
