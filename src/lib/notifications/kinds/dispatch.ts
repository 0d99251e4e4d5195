import { kinds } from './kind';

export const dispatchKinds = kinds({
  /** Rings a crew's phones and is never listed. The call itself shows on the dashboard. */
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
