import { kinds } from './kind';

const word = { tier: 'muted', fields: [], choice: null, open: 'home' } as const;

/** What the office tells people, in its own words. */
export const officeKinds = kinds({
  announcement: { ...word, category: 'announcement', icon: 'megaphone' },
  opportunity: { ...word, category: 'opportunity', icon: 'star' },
  team: { ...word, category: 'team', icon: 'people' },
  admin: { ...word, category: 'admin', icon: 'settings' },
  // Somebody else has booked or cancelled it.
  interview: {
    ...word,
    category: 'admin',
    icon: 'calendar',
    fields: ['candidateId'],
    open: ({ candidateId }) =>
      candidateId ? { screen: 'RecruitmentCandidateDetail', params: { candidateId } } : 'home',
  },
});
