import { useEffect } from 'react';

import { rejectionNotices } from '@/api/timesheets/review';
import { watchAppReturn } from '@/services/appReturn';
import { whenConnected } from '@/services/connection';

import { clinicalNotes } from '../projects/clinicalNotes';
import { useAuth } from '../session/AuthProvider';
import { useMayChange } from '../session/ImpersonationProvider';
import { openings } from './protocols';
import { charting } from './sendWaiting';

const WORK = [...charting, openings, clinicalNotes, rejectionNotices];

/**
 * Sends what was documented without a network, and the notices of rejected timesheets, as soon as there is a network,
 * whatever screen their writer is on.
 */
export function UnsentCharting() {
  const mayChange = useMayChange();
  const { user } = useAuth();
  const account = user?.chatUserId;

  useEffect(() => {
    if (!account) return;
    // An administrator who sees the app as somebody else must leave nothing that is later sent in that person's name.
    const writer = mayChange ? account : null;
    const send = () => WORK.forEach(({ sendAll }) => sendAll());
    const endings = [...WORK.map(({ follow }) => follow(writer)), whenConnected(send), watchAppReturn(send)];
    return () => endings.forEach((end) => end());
  }, [account, mayChange]);

  return null;
}
