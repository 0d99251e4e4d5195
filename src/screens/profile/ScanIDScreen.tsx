import { useState } from 'react';

import type { ScannedPerson } from '@/api/digitalId';
import { CodeScanner } from '@/components/codes/CodeScanner';
import { readCard } from '@/components/people/readCard';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';

import { ConfirmConnection } from './ConfirmConnection';
import type { ProfileRoutes } from './routes';

/** Reads a colleague's card, and asks them to connect. */
export function ScanIDScreen({ navigation }: ScreenProps<ProfileRoutes, 'ScanID'>) {
  const ownId = useAuth().user?.userId;
  const [person, setPerson] = useState<ScannedPerson | null>(null);
  const leave = () => navigation.goBack();

  const refuse = (userId: string) =>
    userId === ownId ? (['Oops!', "You can't connect with yourself."] as const) : null;

  if (person) return <ConfirmConnection person={person} onCancel={() => setPerson(null)} onSent={leave} />;
  return (
    <CodeScanner
      title="Scan ID"
      reason="To scan other providers' digital IDs, we need access to your camera."
      instruction="Position the QR code within the frame"
      note="Scan another provider's Digital ID to send a connection request"
      isOnlyLookingUp
      onCode={async (code) => setPerson(await readCard(code, refuse))}
      onClose={leave}
    />
  );
}
