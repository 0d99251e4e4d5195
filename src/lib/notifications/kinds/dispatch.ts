import { kinds } from './kind';

export const dispatchKinds = kinds({
  /** A new call rings the crew's phones and isn't listed in the notification center: the dashboard shows the call. */
  incident_assigned: {
    category: 'dispatch',
    icon: 'medkit',
    tier: 'urgent',
    fields: ['incidentNum'],
    choice: null,
    open: 'home',
    isToldByApp: true,
  },
});
