import { kinds } from './kind';

const word = { tier: 'muted', fields: [], choice: null, open: 'home' } as const;

/** Messages that the office writes itself, and interviews. */
export const officeKinds = kinds({
  announcement: { ...word, category: 'announcement', icon: 'megaphone' },
  opportunity: { ...word, category: 'opportunity', icon: 'star' },
  team: { ...word, category: 'team', icon: 'people' },
  admin: { ...word, category: 'admin', icon: 'settings' },
  // Tells recruiters that somebody else has booked or cancelled an interview of theirs.
  interview: {
    ...word,
    category: 'admin',
    icon: 'calendar',
    fields: ['candidateId'],
    open: ({ candidateId }) =>
      candidateId ? { screen: 'RecruitmentCandidateDetail', params: { candidateId } } : 'home',
  },
});
