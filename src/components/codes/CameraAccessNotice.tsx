import { Button } from '../basics/Button';
import { Notice } from '../states/Notice';
import type { CameraAccess } from './useCameraAccess';

interface CameraAccessNoticeProps {
  access: CameraAccess;
  /** What the camera is for. */
  reason: string;
}

export function CameraAccessNotice({ access, reason }: CameraAccessNoticeProps) {
  return (
    <Notice icon="camera-outline" title="Camera Access Required" message={reason}>
      <Button label="Enable Camera" icon="camera" onPress={access.ask} />
    </Notice>
  );
}
