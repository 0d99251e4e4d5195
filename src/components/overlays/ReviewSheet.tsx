import type { ReactNode } from 'react';

import { OriginalColors } from '@/theme/AppSettings';

import { Column } from '../basics/Box';
import { Button, type ButtonKind } from '../basics/Button';
import { ButtonPair } from '../basics/ButtonPair';
import { RisingSheet } from './RisingSheet';

/** Review sheets are dark in both color modes. */
const PALETTE = { surface: '#141416', card: '#1C1C1F', cardBorder: '#2C2C30' };

interface ReviewSheetProps {
  visible: boolean;
  onClose: () => void;
  /** The greatest part of the window's height that the sheet takes. */
  mostHeight?: `${number}%`;
  children: ReactNode;
}

/** A dark sheet, mainly for questions before something happens to the hours or shifts of others. */
export function ReviewSheet({ children, ...sheet }: ReviewSheetProps) {
  return (
    <OriginalColors mode="dark" changes={PALETTE}>
      <RisingSheet {...sheet}>
        <Column padX="md" gap="md" style={{ flexShrink: 1, paddingBottom: 16 }}>
          {children}
        </Column>
      </RisingSheet>
    </OriginalColors>
  );
}

interface SheetButtonsProps {
  label: string;
  kind?: ButtonKind;
  onPress: () => void;
  onCancel: () => void;
  /** While the confirmed action is being carried out. */
  acting?: boolean;
  disabled?: boolean;
}

export function SheetButtons({
  label,
  kind,
  onPress,
  onCancel,
  acting = false,
  disabled,
}: SheetButtonsProps) {
  return (
    <ButtonPair>
      <Button kind="secondary" label="Cancel" disabled={acting} onPress={onCancel} />
      <Button kind={kind} label={label} busy={acting} disabled={disabled} onPress={onPress} />
    </ButtonPair>
  );
}
