/*
 * Puts the code scanner into a sliding layer with the texts for wristbands. It keeps no state, so
 * the parent decides when it is visible and what happens to a code.
 */
import { CodeScanner } from '@/components/codes/CodeScanner';
import { Layer } from '@/components/overlays/Layer';

interface WristbandScannerProps {
  visible: boolean;
  /**
   * Reading a code doesn't close the layer here, so the handler has to see to that.
   */
  onCode: (code: string) => Promise<void>;
  onClose: () => void;
}

/** Reads the code on a patient's wristband. */
export function WristbandScanner({ visible, onCode, onClose }: WristbandScannerProps) {
  return (
    <Layer visible={visible} animationType="slide" onRequestClose={onClose}>
      <CodeScanner
        title="Scan Wristband QR"
        reason="Camera access is needed to scan wristbands."
        instruction="Position the QR code on the patient wristband within the camera view"
        onCode={onCode}
        onClose={onClose}
      />
    </Layer>
  );
}
