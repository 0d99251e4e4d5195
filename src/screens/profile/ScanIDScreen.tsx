import { useState } from 'react';

import { fetchScannedPerson, type ScannedPerson } from '@/api/digitalId';
import { CodeScanner } from '@/components/codes/CodeScanner';
import { useAuth } from '@/contexts/session/AuthProvider';
import { readDigitalId } from '@/lib/digitalId';
import type { ScreenProps } from '@/lib/navigation/routes';
import { formatErrorForUser, messageOf } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';

import { ConfirmConnection } from './ConfirmConnection';
import type { ProfileRoutes } from './routes';

/** Reads a colleague's card, and asks them to connect. */
export function ScanIDScreen({ navigation }: ScreenProps<ProfileRoutes, 'ScanID'>) {
  const ownId = useAuth().user?.userId;
  const [person, setPerson] = useState<ScannedPerson | null>(null);
  const leave = () => navigation.goBack();

  async function read(code: string): Promise<void> {
    const card = readDigitalId(code);
    if ('fault' in card && card.fault === 'type') {
      return tell('Invalid QR Code', "This doesn't appear to be a valid Halvoric ID.");
    }
    if ('uid' in card && card.uid === ownId) return tell('Oops!', "You can't connect with yourself.");
    try {
      if ('fault' in card) throw new Error(`The card's ${card.fault} is wrong`);
      setPerson(await fetchScannedPerson(card.uid));
    } catch (error) {
      console.warn('[ScanID] Error processing scan:', messageOf(error));
      await tell('Scan Error', formatErrorForUser(error, 'Unable to read this ID. Please try again.'));
    }
  }

  if (person) return <ConfirmConnection person={person} onCancel={() => setPerson(null)} onSent={leave} />;
  return (
    <CodeScanner
      title="Scan ID"
      reason="To scan other providers' digital IDs, we need access to your camera."
      instruction="Position the QR code within the frame"
      note="Scan another provider's Digital ID to send a connection request"
      onCode={read}
      onClose={leave}
    />
  );
}

/** Until it was read: the camera would tell of the same code again at once. */
function tell(title: string, message: string): Promise<void> {
  return new Promise((resolve) => showAlert(title, message, [{ text: 'OK', onPress: () => resolve() }]));
}
