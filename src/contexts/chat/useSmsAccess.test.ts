import type { AdminGroupMembership } from '@/api/adminGroups';

import { accessOf } from './useSmsAccess';

const team = (slug: string, role: 'admin' | 'member', smsActive = true) =>
  ({ slug, role, smsActive }) as AdminGroupMembership;

test.each([
  ['an executive without a team', [], 7, { hasAccess: true, canManageGroups: true, allowedChannels: [] }],
  [
    'the admin of a team that does not text',
    [team('ops', 'admin', false)],
    6,
    { hasAccess: false, canManageGroups: false },
  ],
  [
    'a member',
    [team('ops', 'member')],
    6,
    { allowedChannels: ['ops'], hasAccess: true, canManageGroups: false },
  ],
  [
    'an admin',
    [team('sch', 'member'), team('ops', 'admin')],
    2,
    { allowedChannels: ['sch', 'ops'], canManageGroups: true },
  ],
])('what %s may do with texts', (_, memberships, level, access) => {
  expect(accessOf(memberships, level)).toMatchObject(access);
});
