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

/** Sends what was documented or rejected without a network as soon as there is one, whatever its writer looks at by then. */
export function UnsentCharting() {
  const mayChange = useMayChange();
  const { user } = useAuth();
  const account = user?.chatUserId;

  useEffect(() => {
    if (!account) return;
    // Whoever only looks on leaves nothing that could be sent in their own name later.
    const writer = mayChange ? account : null;
    const send = () => WORK.forEach(({ sendAll }) => sendAll());
    const endings = [...WORK.map(({ follow }) => follow(writer)), whenConnected(send), watchAppReturn(send)];
    return () => endings.forEach((end) => end());
  }, [account, mayChange]);

  return null;
}
