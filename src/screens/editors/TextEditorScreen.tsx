import { useEffect, useEffectEvent, useState } from 'react';

import { textEditor } from '@/components/editors/pickers';
import { useIsFieldGone } from '@/components/editors/openFields';
import { saveTyped, tellTyped } from '@/components/editors/typing';
import { hasArrived } from '@/components/editors/unsavedText';
import { answer } from '@/components/editors/usePicker';
import { useDraft } from '@/components/forms/useDraft';
import { useLeaveGuard } from '@/components/forms/useLeaveGuard';
import { FramedTextField } from '@/components/fields/TextField';
import { useFocusOnOpen } from '@/components/fields/useFocusOnOpen';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { ErrorBanner } from '@/components/states/ErrorBanner';
import { Text } from '@/components/basics/Text';
import type { ScreenProps } from '@/lib/navigation/routes';
import { useOneAtATime } from '@/lib/state/useOneAtATime';
import { withOthers, type OwnText } from '@/services/data/sharedText';
import { radii, spacing } from '@/theme/tokens';

import type { EditorRoutes } from './routes';

const GONE = 'This has since been deleted or closed, so it can’t be saved. Copy what you need.';

export function TextEditorScreen({ route, navigation }: ScreenProps<EditorRoutes, 'TextEditor'>) {
  const {
    title,
    fieldKey,
    openedBy,
    initialValue,
    draftKey,
    wholeAs,
    typedFor,
    savedFor,
    placeholder,
    multiline = true,
    keyboardType,
    autoCorrect,
    maxLength,
  } = route.params;
  const [mine, setMine] = useState<OwnText & { sent: string[] }>({
    text: initialValue,
    over: initialValue,
    sent: [],
    wholeAs,
  });
  const { text, sent } = mine;
  // Browsers would put the caret before the text.
  const [selection, setSelection] = useState<{ start: number } | undefined>({ start: initialValue.length });
  const field = useFocusOnOpen();
  const [isSaving, runAlone] = useOneAtATime();
  const [isSaved, setSaved] = useState(false);
  const dropDraft = useDraft(
    draftKey,
    { ...mine, sent: sent.filter((one) => one !== text) },
    (draft) => {
      const asNow = (text: string) => withOthers({ ...draft, text }, initialValue);
      if (hasArrived(draft, initialValue)) return false;
      // The draft's own text may have been sent, too.
      const tried = [...(draft.sent ?? []), draft.text].map(asNow);
      setMine({ text: asNow(draft.text), over: wholeAs ? draft.over : initialValue, sent: tried, wholeAs });
    },
    // The writer left while the text was being saved, and opened the editor again before it had arrived.
    () => setSaved(true),
  );
  /** Earlier versions that were sent may still arrive. So even the stored text can be saved again, to correct them. */
  const isChanged = text !== initialValue || sent.length > 0;
  const leave = useLeaveGuard(isChanged && !isSaved, {
    // Saving goes on after the user has left, and a text that doesn't arrive stays on the phone.
    isFree: isSaving && draftKey !== undefined,
    canWait: sent.length > 0,
    onDiscard() {
      dropDraft();
      tellTyped(typedFor, initialValue);
    },
  });
  const isGone = useIsFieldGone(openedBy, fieldKey);
  const numeric = keyboardType === 'numeric' || keyboardType === 'phone-pad';

  async function save() {
    if (savedFor && !(await saveTyped(savedFor, mine))) {
      return setMine((before) => ({ ...before, sent: [...before.sent, text] }));
    }
    dropDraft(() => {});
    setSaved(true);
  }
  const end = useEffectEvent(() =>
    leave(() => (savedFor ? navigation.goBack() : answer(navigation, textEditor, fieldKey, text))),
  );
  useEffect(() => {
    if (isSaved) end();
  }, [isSaved]);

  return (
    <Screen
      header={
        <ScreenHeader
          title={title}
          onBack={() => navigation.goBack()}
          rightLabel="Save"
          rightDisabled={isGone || !isChanged}
          rightBusy={isSaving}
          onRightPress={() => void runAlone(save)}
        />
      }
      footer={isGone && <ErrorBanner message={GONE} />}
    >
      <FramedTextField
        ref={field}
        accessibilityLabel={title}
        value={text}
        readOnly={isSaving}
        onChangeText={(typed) => {
          setMine((before) => ({ ...before, text: typed }));
          tellTyped(typedFor, typed);
        }}
        selection={selection}
        onSelectionChange={() => setSelection(undefined)}
        placeholder={placeholder}
        multiline={multiline}
        keyboardType={keyboardType}
        autoCapitalize={numeric ? 'none' : 'sentences'}
        autoCorrect={autoCorrect}
        maxLength={maxLength}
        returnKeyType={multiline ? 'default' : 'done'}
        style={{
          minHeight: multiline ? 200 : 52,
          paddingVertical: spacing.md,
          borderRadius: radii.md,
          // There is no other field, so the caret is enough to show where one types.
          outlineStyle: 'solid',
          outlineWidth: 0,
        }}
      />
      {maxLength !== undefined && (
        <Text size="caption" color="textMuted" align="right">
          {text.length}/{maxLength}
        </Text>
      )}
    </Screen>
  );
}
