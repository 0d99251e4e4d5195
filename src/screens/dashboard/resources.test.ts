/*
 * Checks which sections and tools the menu gives to different users, and in which order. Each
 * profile is run through resourcesFor and boiled down to one string per section, so a whole menu
 * fits in one row of the table.
 */
import type { UserProfile } from '@/api/userProfile';

import { resourcesFor } from './resources';

/**
 * The section's key comes first, then those of its tools: "top project-hub" is the section top
 * with one tool.
 */
const keysFor = (profile: Partial<UserProfile> | null) =>
  resourcesFor(profile).map(({ key, items }) => [key, ...items.map((item) => item.key)].join(' '));

const EVERYBODYS = 'my-travel my-tasks uniform-store in-service';

// The level 2 row has timeReview set to show that a tool's flag doesn't open a section whose level
// is too high.
test.each<[string, Partial<UserProfile> | null, string[]]>([
  ['nobody known', null, [`resources ${EVERYBODYS}`]],
  ['level 2', { levelNumber: 2, timeReview: true }, [`resources ${EVERYBODYS}`]],
  ['who documents patients', { levelNumber: 2, charting: true }, [`resources missed-chart ${EVERYBODYS}`]],
  [
    'level 3',
    { levelNumber: 3 },
    ['coordination expense-reporting', 'post-event venue-reporting chart-review', `resources ${EVERYBODYS}`],
  ],
  [
    'the other division with the hub',
    { levelNumber: 1, fullHub: true, homeDivision: 'Ostrel Safety' },
    ['top project-hub', 'resources my-travel my-tasks in-service'],
  ],
  ['a beta tester below level 7', { levelNumber: 1, betaTester: true }, [`resources ${EVERYBODYS}`]],
  [
    'a beta tester at level 7',
    { levelNumber: 7, betaTester: true },
    [
      'coordination expense-reporting',
      'post-event venue-reporting chart-review',
      `resources admin-groups ${EVERYBODYS}`,
      'admin-tools admin-monitor',
    ],
  ],
])('lists for %s what they may open', (_who, profile, sections) => {
  expect(keysFor(profile)).toEqual(sections);
});
