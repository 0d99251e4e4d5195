/*
 * Leads taps on certification notifications to the training tab of the profile.
 */
import { kinds } from './kind';

export const trainingKinds = kinds({
  certification: {
    category: 'certification',
    icon: 'ribbon',
    tier: 'muted',
    fields: [],
    choice: null,
    open: { screen: 'Profile', params: { initialTab: 'training' } },
  },
});
