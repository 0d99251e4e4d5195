import { ButtonReveal, type ButtonLayout } from '@/components/overlays/ButtonReveal';
import { colors } from '@/theme/tokens';

import { DigitalIDScreen } from './DigitalIDScreen';

interface DigitalIDModalProps {
  visible: boolean;
  onClose: () => void;
  /** Of the button that it grows out of. */
  buttonLayout?: ButtonLayout;
}

export function DigitalIDModal({ visible, onClose, buttonLayout }: DigitalIDModalProps) {
  if (!visible) return null;
  return (
    <ButtonReveal from={buttonLayout} color={colors.hvRed} onClosed={onClose}>
      {(close) => <DigitalIDScreen onClose={close} />}
    </ButtonReveal>
  );
}
