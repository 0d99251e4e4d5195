/*
 * Draws one survey question: its label, a hint where the hint table has one, and the control that
 * fits its type. The answer comes in from the parent and the control shows it. Each change goes
 * back through onChange as just the field that changed, so the parent has to merge it into the
 * answer it holds. The only state kept here is whether the note field of a rating was opened.
 */
import { useState, type Ref } from 'react';
import { View } from 'react-native';

import type { AARAnswer, AARQuestion } from '@/api/support/surveys';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { TouchableChoice } from '@/components/basics/TouchableChoice';
import { useTextRoom } from '@/components/basics/useTextRoom';
import { FieldError } from '@/components/fields/FieldFrame';
import { FormField } from '@/components/fields/FormField';
import { StarRating } from '@/components/fields/StarRating';
import { spacing } from '@/theme/tokens';

import { AAR_QUESTION_HINTS } from './hints';

interface QuestionProps {
  question: AARQuestion;
  answer: AARAnswer;
  isMissing: boolean;
  /**
   * Gets only the changed field. With a rating of 4 and a note being typed, the call carries the
   * notes alone, so a parent that replaced the whole answer would lose the 4.
   */
  onChange: (changes: AARAnswer) => void;
}

/**
 * The keys must equal the type values of the questions. All three controls take the same
 * QuestionProps, which lets QuestionBlock render whichever it finds without knowing the kind.
 */
const CONTROLS = { rating: Rating, text: FreeText, yes_no_maybe: YesNoMaybe };

/** A question with the control for its answer. One of a kind that this app doesn't know isn't asked. */
export function QuestionBlock({ ref, ...props }: QuestionProps & { ref: Ref<View> }) {
  const { key, type, label, required } = props.question;
  // The cast only satisfies the compiler. A type outside the table still gives undefined here, and
  // the check below relies on that.
  const Control = CONTROLS[type as keyof typeof CONTROLS];
  if (!Control) return null;
  const hint = AAR_QUESTION_HINTS[key];
  return (
    <Column ref={ref} gap="sm">
      <Text size="action" weight="semiBold" heading={2}>
        {label}
        {required && <Text color="destructive">{'\u00a0*'}</Text>}
      </Text>
      {hint && (
        <Text size="label" color="textQuiet" style={{ fontStyle: 'italic' }}>
          {hint}
        </Text>
      )}
      <Control {...props} />
      {props.isMissing && <FieldError message="This field is required" />}
    </Column>
  );
}

function Rating({ question: { label }, answer, isMissing, onChange }: QuestionProps) {
  const [isNoteOpen, setNoteOpen] = useState(false);
  // An unrated question shows 0 stars. A note that came with the answer opens the field by itself,
  // as the check below looks at isNoteOpen or notes.
  const { rating = 0, notes = '' } = answer;
  return (
    <>
      <Row>
        <Row border={isMissing && 'destructive'} radius="sm">
          <StarRating
            label={label}
            color="primary"
            size={32}
            value={rating}
            onChange={(next) => onChange({ rating: next })}
          />
        </Row>
      </Row>
      {isNoteOpen || notes ? (
        <FormField
          hidesLabel
          label={`Note: ${label}`}
          placeholder="Add a note..."
          multiline
          style={{ minHeight: 80 }}
          value={notes}
          onChangeText={(text) => {
            // The field stays open even if the user deletes the note.
            setNoteOpen(true);
            onChange({ notes: text });
          }}
        />
      ) : (
        <Button
          kind="plain"
          isSmall
          icon="chatbubble-outline"
          label="Add a note..."
          accessibilityLabel={`Add a note: ${label}`}
          onPress={() => setNoteOpen(true)}
        />
      )}
    </>
  );
}

/**
 * The empty string for an absent text keeps the field controlled from the first render.
 */
function FreeText({ question: { label }, answer, isMissing, onChange }: QuestionProps) {
  return (
    <View>
      <Column border={isMissing && 'destructive'} radius="sm">
        <FormField
          hidesLabel
          label={label}
          placeholder={label}
          multiline
          value={answer.text ?? ''}
          onChangeText={(text) => onChange({ text })}
        />
      </Column>
    </View>
  );
}

const VALUES = [
  { value: 'yes', label: 'Yes' },
  { value: 'no', label: 'No' },
  { value: 'maybe', label: 'Maybe' },
] as const;

function YesNoMaybe({ question: { label }, answer, isMissing, onChange }: QuestionProps) {
  const room = useTextRoom(76);
  return (
    <Row wrap gap="sm" align="stretch" role="radiogroup" aria-label={label}>
      {VALUES.map((option) => {
        // No option is chosen while the answer has no value. Pressing the chosen one sends the
        // same value again, so a choice can be changed here but not withdrawn.
        const isChosen = option.value === answer.value;
        return (
          <TouchableChoice
            key={option.value}
            color="primary"
            border={isMissing ? 'destructive' : 'cardBorder'}
            isChosen={isChosen}
            onPress={() => onChange({ value: option.value })}
            style={[room, { padding: spacing.sm }]}
          >
            <Text
              align="center"
              weight={isChosen ? 'semiBold' : 'medium'}
              color={isChosen ? 'primary' : 'textPrimary'}
            >
              {option.label}
            </Text>
          </TouchableChoice>
        );
      })}
    </Row>
  );
}
