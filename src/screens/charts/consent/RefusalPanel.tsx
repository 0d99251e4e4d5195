import { Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { useColor } from '@/components/basics/useColor';
import { FramedTextField } from '@/components/fields/TextField';
import { SheetButtons } from '@/components/overlays/ReviewSheet';
import { tint } from '@/theme/tint';

interface RefusalPanelProps {
  reason: string;
  onChangeReason: (reason: string) => void;
  isSaving: boolean;
  onCancel: () => void;
  onConfirm: () => void;
}

/** The patient won't sign, which is recorded in place of a signature. */
export function RefusalPanel({ reason, onChangeReason, isSaving, onCancel, onConfirm }: RefusalPanelProps) {
  const alert = useColor('alert');
  return (
    <>
      <FramedTextField
        accessibilityLabel="Why the patient refused"
        placeholder="Optional — e.g., too intoxicated to sign, hostile, walked away"
        value={reason}
        onChangeText={onChangeReason}
        multiline
        numberOfLines={3}
        style={{ minHeight: 96 }}
      />
      <Row gap="sm" radius="md" pad="md" background={tint(alert, '20')} border={alert as `#${string}`}>
        <Icon name="alert-circle" size={24} color="alert" />
        <Text fill size="action" weight="semiBold">
          Patient refused to sign
        </Text>
      </Row>
      <Text color="textSecondary">
        The witness signature carries the legal record. Optionally document why the patient refused above.
      </Text>
      <SheetButtons
        kind="caution"
        label="Confirm refusal"
        acting={isSaving}
        onPress={onConfirm}
        onCancel={onCancel}
      />
    </>
  );
}
