import { parseAAMVABarcode, type IdScanResult } from '@/api/charts/rules/idCard';

import { CodeScanner } from '../codes/CodeScanner';

interface PatientIDScannerProps {
  onScanned: (result: IdScanResult) => void;
  onClose: () => void;
}

/**
 * Reads a patient's driver license or identity card. It fills the screen or `Layer` that it stands in, which must close it.
 */
export function PatientIDScanner({ onScanned, onClose }: PatientIDScannerProps) {
  function read(code: string) {
    const result = parseAAMVABarcode(code);
    // A boarding pass has such a code too.
    if (result.firstName || result.lastName) onScanned(result);
  }
  return (
    <CodeScanner
      kind="pdf417"
      title="Scan Patient ID"
      reason="To scan patient IDs, we need access to your camera."
      instruction="Scan the barcode on the back of the ID"
      note="Hold the back of the ID flat and still — barcode facing camera"
      onCode={read}
      onClose={onClose}
    />
  );
}
