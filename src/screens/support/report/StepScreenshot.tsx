/*
 * Offers a picture from the library or the camera while the form has none, and otherwise shows the
 * picture with a button to remove it. Both sources run through choose, which waits for the picker
 * and then passes the result up to the form.
 */
import { generateUploadId } from '@/api/support/reports';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { Picture } from '@/components/pictures/Picture';
import { StepPanel } from '@/components/steps/StepPanel';
import { draftPictures } from '@/services/pictures/draftPictures';
import { pickForForm } from '@/services/pictures/pickForForm';
import { pickMedia, takeMedia } from '@/services/pictures/pickMedia';

import type { PanelProps } from './panel';

export function StepScreenshot({ form, onChange, draftKey }: PanelProps & { draftKey: string }) {
  const { screenshot } = form;
  // The library and camera functions share one type, so the caller picks the source and gives the
  // matching reason for the access request. Each call gets a fresh upload id.
  async function choose(from: typeof pickMedia, reason: string) {
    const picture = await pickForForm({
      from,
      reason,
      // A screenshot may show a patient, so the user can crop it to any shape.
      aspect: 'any',
      where: 'in the report that you were writing',
      draftKey,
      field: 'screenshot',
      entered: form,
      id: generateUploadId(),
    });
    // Without a picture, the form is left as it was. Otherwise just this one field is passed up,
    // because the form captured when the button was pressed may be out of date by now.
    if (picture) onChange({ screenshot: picture });
  }
  return (
    <StepPanel>
      <Column gap="xs">
        <Text size="headline" weight="bold" heading={2}>
          Add a screenshot
        </Text>
        <Text color="textSecondary">Optional — helps us understand the issue faster.</Text>
      </Column>
      {screenshot ? (
        <Column gap="sm">
          <Picture source={screenshot.uri} label="Your screenshot" height={200} fit="cover" />
          <Button
            kind="secondary"
            icon="close"
            label="Remove"
            onPress={() => {
              // The draft store is told to drop the picture as well, since clearing the form's
              // field does not reach it.
              draftPictures.forget(screenshot);
              onChange({ screenshot: null });
            }}
          />
        </Column>
      ) : (
        <Column gap="sm">
          <Button
            kind="secondary"
            icon="images-outline"
            label="Choose from library"
            onPress={() => void choose(pickMedia, 'Allow photo library access to attach a screenshot.')}
          />
          <Button
            kind="secondary"
            icon="camera-outline"
            label="Take a photo"
            onPress={() => void choose(takeMedia, 'Allow camera access to take a photo.')}
          />
        </Column>
      )}
    </StepPanel>
  );
}
