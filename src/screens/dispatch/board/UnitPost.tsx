import { useState } from 'react';

import type { CadUnitRow } from '@/api/dispatch/board';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { FramedTextField } from '@/components/fields/TextField';
import { useSending } from '@/components/forms/useSending';
import { useBoardWrites } from '@/contexts/dispatch/useBoardWrites';
import { showAlert } from '@/services/alert';

import { PartTitle } from './UnitActions';

type PostField = ReturnType<typeof usePostField>;

/** Follows the unit's post until somebody types another one. */
export function usePostField(unit: CadUnitRow | undefined) {
  const [draft, setDraft] = useState<{ unitId: string; text: string } | null>(null);
  const { isSending, run } = useSending();
  const writes = useBoardWrites();
  const typed = draft && draft.unitId === unit?.id ? draft.text : null;
  const stored = unit?.post ?? '';
  const text = typed ?? stored;

  async function save(): Promise<boolean> {
    if (!unit || !(await writes.setPost(unit, text))) return false;
    // What was corrected before the answer came stays in the field.
    setDraft((held) => (held?.text === text ? null : held));
    return true;
  }

  return {
    text,
    isUnsaved: typed !== null,
    isSaving: isSending,
    save: () => run(save),
    change: (changed: string) =>
      // While another post is being saved, the old one is a correction, too.
      setDraft(unit && (isSending || changed !== stored) ? { unitId: unit.id, text: changed } : null),
    /** Asks first if the typed post isn't saved: its crew hasn't been told where to go. */
    leave(go: () => void): void {
      if (typed === null) return go();
      const discard = () => {
        setDraft(null);
        go();
      };
      showAlert('Post not saved', `${unit?.unit_id_searchable}: ${typed.trim() || 'No post'}`, [
        { text: 'Keep editing', style: 'cancel' },
        { text: 'Discard', style: 'destructive', onPress: discard },
        // Sent at once, even if another text is still being saved.
        { text: 'Save', onPress: () => void run(save, { then: go }, 'leaving') },
      ]);
    },
  };
}

export function Post({ field }: { field: PostField }) {
  return (
    <Column gap="sm">
      <PartTitle text="POST" />
      <Row gap="sm">
        <FramedTextField
          accessibilityLabel="Post"
          placeholder="Post / Station"
          value={field.text}
          onChangeText={field.change}
          style={{ flex: 1, minWidth: 0, minHeight: 56 }}
        />
        <Button
          label="Save"
          busy={field.isSaving}
          disabled={!field.isUnsaved}
          onPress={() => void field.save()}
        />
      </Row>
    </Column>
  );
}
