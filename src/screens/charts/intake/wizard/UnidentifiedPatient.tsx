import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useColor } from '@/components/basics/useColor';
import { FramedTextField } from '@/components/fields/TextField';
import { Picture } from '@/components/pictures/Picture';
import { Question } from '@/components/steps/StepPanel';
import { Remark } from '@/components/states/Remark';
import { showAlert } from '@/services/alert';
import { tint } from '@/theme/tint';
import { colors, radii, spacing } from '@/theme/tokens';

import { BigChips } from './BigChips';
import { CLOTHING_COLORS } from './options';
import type { StepProps } from './steps';

interface UnidentifiedPatientProps extends StepProps {
  onTakePhoto: () => void;
}

/** Describes a patient without a name, so that others can recognize them. */
export function UnidentifiedPatient({ data, onUpdate, onTakePhoto }: UnidentifiedPatientProps) {
  const { unknownDescriptor, identifyingMarks, unknownPhotoUri } = data;
  return (
    <>
      <Remark icon="information-circle" color="alert">
        Unknown patient — describe clothing and marks for identification
      </Remark>
      <Question label="Clothing / appearance">
        <BigChips
          label="Clothing / appearance"
          options={CLOTHING_COLORS}
          chosen={CLOTHING_COLORS.find((color) => unknownDescriptor.startsWith(color))}
          color={colors.hvBlue}
          onChoose={(color) => onUpdate({ unknownDescriptor: `${color} clothing` })}
        />
        <FramedTextField
          accessibilityLabel="Clothing or appearance"
          placeholder="e.g. Blue hoodie, black jeans"
          value={unknownDescriptor}
          onChangeText={(typed) => onUpdate({ unknownDescriptor: typed })}
        />
      </Question>
      <Question label="Identifying marks">
        <FramedTextField
          accessibilityLabel="Identifying marks"
          multiline
          placeholder="Tattoos, scars, jewelry, etc."
          value={identifyingMarks}
          onChangeText={(typed) => onUpdate({ identifyingMarks: typed })}
          style={{ minHeight: 72 }}
        />
      </Question>
      <Column gap="sm">
        <Button
          kind="secondary"
          icon="camera"
          label={unknownPhotoUri ? 'Retake identification photo' : 'Add identification photo (optional)'}
          onPress={onTakePhoto}
        />
        {unknownPhotoUri !== '' && (
          <Picture source={unknownPhotoUri} label="Identification photo" height={160} fit="cover" />
        )}
      </Column>
    </>
  );
}

/** Switching keeps all entries, since the patient's ID may still be found. */
export function UnidentifiedToggle({ data: { noId, gender }, onUpdate }: StepProps) {
  const ground = useColor(noId ? 'alert' : 'surface');
  const line = useColor(noId ? 'alert' : 'inputBorder');

  function toggle() {
    if (noId || gender) return onUpdate({ noId: !noId });
    const choose = (text: string) => ({ text, onPress: () => onUpdate({ noId: true, gender: text }) });
    showAlert('Select Gender', 'Choose a gender for the unknown patient.', [
      choose('Male'),
      choose('Female'),
      choose('Unknown'),
      { text: 'Cancel', style: 'cancel' },
    ]);
  }

  return (
    <Touchable
      accessibilityRole="switch"
      aria-checked={noId}
      onPress={toggle}
      style={{
        padding: spacing.md,
        minHeight: 60,
        borderWidth: 1,
        borderStyle: 'dashed',
        borderRadius: radii.md,
        borderColor: line,
        backgroundColor: noId ? tint(ground, '20') : ground,
      }}
    >
      <Row gap="md">
        <Icon name="eye-off-outline" size={24} color={noId ? 'alert' : 'iconSecondary'} />
        <Column fill gap={2}>
          <Text weight="semiBold" color={noId ? 'alert' : 'textPrimary'}>
            Patient cannot be identified
          </Text>
          <Text size="note" color="textSecondary">
            Unconscious or no ID present
          </Text>
        </Column>
        <Icon name={noId ? 'checkmark-circle' : 'chevron-forward'} color={noId ? 'alert' : 'iconSecondary'} />
      </Row>
    </Touchable>
  );
}
