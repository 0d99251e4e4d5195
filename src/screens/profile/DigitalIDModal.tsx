import { ButtonReveal, type ButtonLayout } from '@/components/overlays/ButtonReveal';
import { colors } from '@/theme/tokens';

import { DigitalIDScreen } from './DigitalIDScreen';

interface DigitalIDModalProps {
  visible: boolean;
  onClose: () => void;
  /** Where the button is that opens the card. The overlay grows out of it. */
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
