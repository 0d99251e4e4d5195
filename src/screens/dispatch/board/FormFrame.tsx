import type { ReactNode } from 'react';
import { Keyboard, KeyboardAvoidingView, ScrollView } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Chip } from '@/components/basics/Chip';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { FormFields } from '@/components/forms/FormFields';
import { Strip } from '@/components/lists/Strip';
import { clearOf } from '@/components/screen/clearOf';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { spacing } from '@/theme/tokens';

interface FormFrameProps {
  /** The height that the header covers. */
  top: number;
  /** The button's label, such as "CREATE UNIT". */
  label: string;
  isSaving: boolean;
  /** What the form still needs; false if it is complete. */
  missing: string | false;
  onCreate: () => Promise<unknown>;
  children: ReactNode;
}

/** A form of the board, with the button that creates the record at its end. */
export function FormFrame({ top, label, isSaving, missing, onCreate, children }: FormFrameProps) {
  const insets = useSafeAreaInsets();
  function create() {
    Keyboard.dismiss();
    void onCreate();
  }
  return (
    <KeyboardAvoidingView behavior="padding" style={{ flex: 1 }}>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        style={clearOf(top, insets.bottom)}
        contentContainerStyle={{
          paddingTop: top,
          paddingHorizontal: spacing.md,
          paddingBottom: insets.bottom + spacing.lg,
        }}
      >
        <Column gap="md" maxWidth={FRAME_WIDTHS.text}>
          <FormFields isSaving={isSaving}>{children}</FormFields>
          <Button
            label={isSaving ? 'Creating...' : label}
            busy={isSaving}
            missing={missing}
            onPress={create}
          />
        </Column>
      </ScrollView>
    </KeyboardAvoidingView>
  );
}

interface ChipsProps {
  /** Without it the chips belong to the field above them. */
  label?: string;
  accessibilityLabel?: string;
  options: readonly string[];
  value: string;
  onChoose: (option: string) => void;
}

/** One of a few short words, in a row that scrolls sideways. */
export function Chips({ label, accessibilityLabel = label, options, value, onChoose }: ChipsProps) {
  return (
    <Column gap="xs">
      {label && (
        <Text size="label" weight="semiBold">
          {label}
        </Text>
      )}
      <Strip>
        <Row gap="sm" role="radiogroup" accessibilityLabel={accessibilityLabel}>
          {options.map((option) => (
            <Chip key={option} label={option} selected={option === value} onPress={() => onChoose(option)} />
          ))}
        </Row>
      </Strip>
    </Column>
  );
}

const MAX_SUGGESTIONS = 8;

interface SuggestionsProps {
  options: readonly string[];
  text: string;
  onChoose: (option: string) => void;
}

/** Stands under a field, and offers what the user may be about to type. */
export function Suggestions({ options, text, onChoose }: SuggestionsProps) {
  const wanted = text.trim().toLowerCase();
  const found = options.filter((option) => option.toLowerCase().includes(wanted));
  // A chosen suggestion leaves nothing to suggest.
  if (!wanted || found.length === 0 || found.includes(text)) return null;
  return (
    <Column background="card" border radius="sm" padY="xs">
      {found.slice(0, MAX_SUGGESTIONS).map((option) => (
        <Touchable key={option} onPress={() => onChoose(option)} style={{ paddingHorizontal: spacing.md }}>
          <Text>{option}</Text>
        </Touchable>
      ))}
    </Column>
  );
}
