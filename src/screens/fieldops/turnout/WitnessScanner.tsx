/*
 * Shows a camera layer that reads a digital ID, then a card of the person found, and hands that
 * person to the caller once the user confirms. The caller owns visibility; the scan itself keeps
 * just the person read so far. A card is turned down when its holder gives or gets the kit, or
 * isn't on the active staff. Confirming passes the person on without closing the layer, so the
 * caller must close it.
 */
import { useState } from 'react';

import type { ScannedPerson } from '@/api/digitalId';
import { Button } from '@/components/basics/Button';
import { CodeScanner } from '@/components/codes/CodeScanner';
import { Layer } from '@/components/overlays/Layer';
import { readCard } from '@/components/people/readCard';
import { ScannedPersonCard } from '@/components/people/ScannedPersonCard';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import type { LegacyUserId } from '@/lib/ids';

interface WitnessScannerProps {
  visible: boolean;
  /** The people who give and get the kit, and so can't be its witness. */
  excludeIds: readonly LegacyUserId[];
  onWitnessVerified: (person: ScannedPerson) => void;
  onClose: () => void;
}

/** Finds out who the witness is, by their digital ID. */
export function WitnessScanner({ visible, ...scan }: WitnessScannerProps) {
  // The scan is mounted only while the layer is visible. Closing drops the person it had read, so
  // the next opening starts at the camera again.
  return (
    <Layer visible={visible} animationType="slide" onRequestClose={scan.onClose}>
      {visible && <Scan {...scan} />}
    </Layer>
  );
}

function Scan({ excludeIds, onWitnessVerified, onClose }: Omit<WitnessScannerProps, 'visible'>) {
  const [person, setPerson] = useState<ScannedPerson | null>(null);

  // The camera stays until a person is set. Both checks passed to `readCard` return null to
  // accept, or a title and message to refuse: first by user ID alone, then by the person's
  // details.
  if (!person) {
    return (
      <CodeScanner
        title="Scan Witness ID"
        reason="Camera access is required to scan IDs"
        instruction="Scan the witness's Digital ID QR code"
        busyLabel="Verifying..."
        isOnlyLookingUp
        onCode={async (code) =>
          setPerson(
            await readCard(
              code,
              (userId) => (excludeIds.includes(userId) ? SAME_PERSON : null),
              ({ fullName, isActiveStaff }) =>
                isActiveStaff ? null : ['Invalid Witness', `${fullName} is not on the active staff.`],
            ),
          )
        }
        onClose={onClose}
      />
    );
  }
  return (
    <Screen
      maxWidth={FRAME_WIDTHS.narrow}
      header={<ScreenHeader title="Scan Witness ID" onClose={onClose} />}
    >
      <ScannedPersonCard person={person} />
      <Button icon="checkmark-circle" label="Confirm Witness" onPress={() => onWitnessVerified(person)} />
      <Button kind="secondary" label="Scan Again" onPress={() => setPerson(null)} />
    </Screen>
  );
}

/**
 * Declared below its use, which works because the check reads it on a scan, long after the module
 * has loaded.
 */
const SAME_PERSON = [
  'Invalid Witness',
  'The witness must be a different person from the issuing supervisor and the receiving crew member.',
] as const;
