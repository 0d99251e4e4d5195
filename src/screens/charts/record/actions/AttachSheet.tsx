/*
 * Lets the user choose a category and then take or pick a picture, which is uploaded to the chart
 * while the footer shows a percentage. The chosen category gates the button, because both picking
 * and attaching are given it. An upload that is discarded leaves the sheet as it was. Otherwise
 * the sheet closes and resets, and an alert tells whether the file arrived or is still waiting to
 * be sent.
 */
import { useState } from 'react';

import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { TouchableChoice } from '@/components/basics/TouchableChoice';
import { BottomSheetModal } from '@/components/overlays/BottomSheetModal';
import { Columns } from '@/components/screen/Columns';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { tellNotSentYet } from '@/components/states/notSentYet';
import { useAuth } from '@/contexts/session/AuthProvider';
import { showAlert } from '@/services/alert';
import { spacing } from '@/theme/tokens';

import { ATTACHMENT_CATEGORIES } from './attachmentCategories';
import { attachPicture, choosePicture } from './attachPicture';

/** What a card needs for its longest word. */
const CARD_WIDTH = 92;

interface AttachSheetProps {
  chartId: string;
  visible: boolean;
  onClose: () => void;
}

/** Adds a picture to the chart, such as one of an injury or of the patient's ID. */
export function AttachSheet({ chartId, visible, onClose }: AttachSheetProps) {
  const { user } = useAuth();
  // Holds the key of one of the categories. While there is none, the button's `missing` carries
  // the hint to choose one first.
  const [category, setCategory] = useState('');
  /** Null while nothing is uploaded. */
  const [progress, setProgress] = useState<number | null>(null);
  // Turns a fraction into a whole percentage, so 0.426 is shown as 43. Null counts as 0 here, but
  // the text that uses it is rendered only while `progress` isn't null.
  const percent = Math.round((progress ?? 0) * 100);

  async function handlePickAttachment() {
    const picture = await choosePicture(chartId, category);
    // Nothing has changed yet if no picture came back, so the sheet stays open with its category
    // still chosen.
    if (!picture) return;
    const uploadedBy = user?.chatUserId || null;
    const outcome = await attachPicture({ chartId, category, picture, uploadedBy, onProgress: setProgress });
    // Ends the busy state before the outcome is looked at, so the button works again after a
    // discarded upload too.
    setProgress(null);
    if (outcome === 'discarded') return;
    onClose();
    // DocumentRows keeps the sheet mounted while it is hidden, so without this the old category
    // would still be chosen at the next opening.
    setCategory('');
    if (outcome === 'attached') showAlert('Attached', 'File added to chart.');
    else tellNotSentYet();
  }

  return (
    <BottomSheetModal visible={visible} onClose={onClose} backgroundColor="background">
      <Screen
        header={<ScreenHeader title="Attach File" onClose={onClose} />}
        footer={
          <>
            {progress !== null && (
              <Text aria-live="polite" align="center" color="textSecondary">
                {`Uploading… ${percent}%`}
              </Text>
            )}
            <Button
              icon="camera"
              label="Take Photo / Choose File"
              busy={progress !== null}
              missing={!category && 'Choose a category first.'}
              onPress={() => void handlePickAttachment()}
            />
          </>
        }
      >
        <Columns width="text" least={CARD_WIDTH}>
          {ATTACHMENT_CATEGORIES.map(({ key, ...looks }) => (
            <CategoryCard key={key} {...looks} isChosen={key === category} onPress={() => setCategory(key)} />
          ))}
        </Columns>
      </Screen>
    </BottomSheetModal>
  );
}

interface CategoryCardProps extends Pick<(typeof ATTACHMENT_CATEGORIES)[number], 'label' | 'icon'> {
  isChosen: boolean;
  onPress: () => void;
}

/**
 * Keeps no state of its own. The sheet compares each key with its one chosen category, so pressing
 * a card also takes the highlight from the card before.
 */
function CategoryCard({ label, icon, isChosen, onPress }: CategoryCardProps) {
  return (
    <TouchableChoice
      isChosen={isChosen}
      color="primary"
      onPress={onPress}
      style={{ minHeight: 104, padding: spacing.sm }}
    >
      <Column center gap="sm">
        <Icon name={icon} size={28} color={isChosen ? 'primary' : 'iconSecondary'} />
        <Text size="note" weight={isChosen ? 'semiBold' : 'medium'} align="center">
          {label}
        </Text>
      </Column>
    </TouchableChoice>
  );
}
