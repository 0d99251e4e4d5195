import { useQuery } from '@tanstack/react-query';
import { useCallback } from 'react';

import { groupMemberships, type AdminGroupMembership, type AdminGroupRole } from '@/api/adminGroups';
import { loadAndKeep, queries } from '@/services/data/reads';

import { loadsWithNetwork, useFollowed } from '../data/useLoaded';
import { useAuth } from '../session/AuthProvider';

const GLOBAL_ADMIN_LEVEL = 7;

/** Which of the office's texting channels somebody works, and whether they look after its teams. */
export interface SmsAccess {
  /** The slugs of the user's teams that text. */
  allowedChannels: string[];
  /** The user's role in each team, by the team's slug. Teams that don't text are included. */
  userGroupRoles: Record<string, AdminGroupRole>;
  hasAccess: boolean;
  canManageGroups: boolean;
  isGlobalAdmin: boolean;
  loading: boolean;
  refresh(): Promise<void>;
}

/** The server is asked only if `isWanted`. */
export function useSmsAccess(level: number, isWanted = true): SmsAccess {
  const { user } = useAuth();
  const userId = (user?.chatToken && user.chatUserId) || null;
  const read = userId ? groupMemberships(userId) : null;
  useFollowed(isWanted ? read : null);
  const { data, refetch } = useQuery(
    {
      queryKey: read?.name ?? ['nobody'],
      queryFn: () => loadAndKeep(read!),
      enabled: isWanted && Boolean(read),
      refetchOnReconnect: loadsWithNetwork(read),
    },
    queries,
  );
  const refresh = useCallback(async () => {
    if (userId) await refetch();
  }, [userId, refetch]);
  // Without an answer, it isn't known whether the user is on a team.
  const loading = isWanted && read !== null && data === undefined;
  return { ...accessOf(data ?? [], level), loading, refresh };
}

export function accessOf(
  memberships: AdminGroupMembership[],
  level = 0,
): Omit<SmsAccess, 'loading' | 'refresh'> {
  const isGlobalAdmin = level >= GLOBAL_ADMIN_LEVEL;
  const texting = memberships.filter(({ smsActive }) => smsActive);
  return {
    allowedChannels: texting.map(({ slug }) => slug),
    userGroupRoles: Object.fromEntries(memberships.map(({ slug, role }) => [slug, role])),
    hasAccess: isGlobalAdmin || texting.length > 0,
    canManageGroups: isGlobalAdmin || texting.some(({ role }) => role === 'admin'),
    isGlobalAdmin,
  };
}
