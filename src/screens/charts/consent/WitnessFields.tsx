/*
 * Lets the user say whether a witness signs or the provider does so in lieu, and takes the
 * witness's name and relationship. All values live in the parent, and each edit goes straight back
 * to it. The checkbox only asks for the switch, and the rows for the witness disappear once the
 * parent passes `isInLieu` as true.
 */
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { TouchableChoice } from '@/components/basics/TouchableChoice';
import { TextEditorRow } from '@/components/editors/TextEditorRow';
import { spacing } from '@/theme/tokens';

interface WitnessFieldsProps {
  /** The provider signs, since there is no witness. */
  isInLieu: boolean;
  /**
   * Called for both directions without a value, so the parent has to flip `isInLieu` itself. It
   * also has to decide what happens to the name and relationship, which are only hidden here, not
   * cleared.
   */
  onSwitch: () => void;
  /**
   * Only shown in the explanation under the checkbox; it isn't offered for editing.
   */
  providerName: string;
  name: string;
  onName: (name: string) => void;
  relation: string;
  onRelation: (relation: string) => void;
}

/** Who signs as the witness. */
export function WitnessFields({ isInLieu, onSwitch, providerName, ...witness }: WitnessFieldsProps) {
  // These four are needed just for the two rows that are hidden when the provider signs.
  const { name, onName, relation, onRelation } = witness;
  return (
    <Column gap="sm">
      <TouchableChoice
        accessibilityRole="checkbox"
        accessibilityLabel="No witness available"
        isChosen={isInLieu}
        color="alert"
        border="inputBorder"
        onPress={onSwitch}
        style={{ padding: spacing.md }}
      >
        <Row gap={12}>
          <Icon
            name={isInLieu ? 'checkbox' : 'square-outline'}
            size={26}
            color={isInLieu ? 'alert' : 'iconSecondary'}
          />
          <Column fill gap={2}>
            <Text size="action" weight="semiBold">
              No witness available
            </Text>
            <Text size="note" color="textSecondary">
              {isInLieu
                ? `Signing as provider (${providerName}) in lieu of a witness`
                : 'Toggle on if no qualified witness is on scene'}
            </Text>
          </Column>
        </Row>
      </TouchableChoice>
      {!isInLieu && (
        <Column gap="sm">
          <TextEditorRow
            label="Witness Name"
            icon="person-outline"
            value={name}
            placeholder="Tap to enter witness name"
            fieldKey="witnessName"
            onEdited={onName}
          />
          <TextEditorRow
            label="Relationship"
            icon="people-outline"
            value={relation}
            placeholder="Tap to enter relationship"
            title="Relationship to Patient"
            fieldKey="witnessRelation"
            onEdited={onRelation}
          />
        </Column>
      )}
    </Column>
  );
}
