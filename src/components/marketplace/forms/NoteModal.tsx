import { useState, type ReactNode } from 'react';

import { FormField } from '@/components/fields/FormField';
import { BottomSheetModal } from '@/components/overlays/BottomSheetModal';

import type { ShiftFormProps } from './ShiftForm';

export const MAX_NOTE_LENGTH = 500;

export interface NoteModalProps {
  visible: boolean;
  onClose: () => void;
  /** Sends the note. If that fails, the sheet stays open with the note. */
  onSubmit: (note: string | undefined) => Promise<void>;
}

interface FrameProps extends NoteModalProps {
  field: { label: string; placeholder: string };
  children: (form: Omit<ShiftFormProps, 'shift'>) => ReactNode;
}

/** A form about a shift in a sheet, with a field for a note. */
export function NoteModal({ visible, onClose, onSubmit, field, children }: FrameProps) {
  const [note, setNote] = useState('');
  const [isBusy, setBusy] = useState(false);

  function close() {
    setNote('');
    onClose();
  }
  async function submit() {
    setBusy(true);
    try {
      await onSubmit(note.trim() || undefined);
      close();
    } catch {
      // `onSubmit` itself has told the user why it failed.
    } finally {
      setBusy(false);
    }
  }

  return (
    <BottomSheetModal visible={visible} onClose={onClose} backgroundColor="background">
      {children({
        isBusy,
        onClose: close,
        onSubmit: () => void submit(),
        note: (
          <FormField
            {...field}
            multiline
            numberOfLines={3}
            maxLength={MAX_NOTE_LENGTH}
            value={note}
            onChangeText={setNote}
          />
        ),
      })}
    </BottomSheetModal>
  );
}
