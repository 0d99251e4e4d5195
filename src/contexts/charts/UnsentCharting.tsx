import { useEffect } from 'react';

import { watchAppReturn } from '@/services/appReturn';
import { whenConnected } from '@/services/connection';

import { followClinicalNotes, sendClinicalNotes } from '../projects/clinicalNotes';
import { useAuth } from '../session/AuthProvider';
import { useImpersonation } from '../session/ImpersonationProvider';
import { followEntries, sendEntries } from './entries';
import { followNotes, sendNotes } from './notes';
import { followPhotos, sendPhotos } from './photos';
import { followProtocols, sendProtocols } from './protocols';

/** Sends what was documented without a network as soon as there is one, whatever its writer looks at by then. */
export function UnsentCharting() {
  const { isImpersonating } = useImpersonation();
  const { user } = useAuth();
  const writer = isImpersonating ? null : user?.chatUserId;

  useEffect(() => {
    if (!writer) return;
    const send = () => {
      sendEntries();
      sendNotes();
      sendPhotos();
      sendProtocols();
      sendClinicalNotes();
    };
    const endings = [
      followEntries(writer),
      followNotes(writer),
      followPhotos(writer),
      followProtocols(writer),
      followClinicalNotes(writer),
      whenConnected(send),
      watchAppReturn(send),
    ];
    return () => endings.forEach((end) => end());
  }, [writer]);

  return null;
}
