/*
 * Asks for confirmation that the patient won't sign, with an optional reason. The parent holds the
 * text and does the saving, so this panel only passes on edits, the confirmation and the
 * cancellation. The reason isn't checked here, and confirming works with an empty one.
 */
import { Text } from '@/components/basics/Text';
import { FramedTextField } from '@/components/fields/TextField';
import { SheetButtons } from '@/components/overlays/ReviewSheet';
import { Remark } from '@/components/states/Remark';

interface RefusalPanelProps {
  /**
   * Must be a string, also when nothing has been typed; the parent uses null to mean that there is
   * no refusal at all.
   */
  reason: string;
  onChangeReason: (reason: string) => void;
  isSaving: boolean;
  onCancel: () => void;
  onConfirm: () => void;
}

/** The patient won't sign, which is recorded in place of a signature. */
export function RefusalPanel({ reason, onChangeReason, isSaving, onCancel, onConfirm }: RefusalPanelProps) {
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
      <Remark isStrong icon="alert-circle" color="alert">
        Patient refused to sign
      </Remark>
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
