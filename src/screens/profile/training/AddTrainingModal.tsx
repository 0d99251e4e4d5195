import { useState } from 'react';

import {
  getUSStateOptions,
  submitTraining,
  TRAINING_TYPES,
  uploadTrainingDocument,
  validateTrainingPayload,
} from '@/api/trainings';
import { usStates } from '@/api/usStates';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { TouchableCard } from '@/components/basics/TouchableCard';
import { DropdownField } from '@/components/fields/DropdownField';
import { FormField } from '@/components/fields/FormField';
import { FormFields } from '@/components/forms/FormFields';
import { useSave } from '@/components/forms/useSave';
import { SheetModal } from '@/components/overlays/SheetModal';
import { Columns } from '@/components/screen/Columns';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { pad2 } from '@/lib/time/time24';
import { showAlert } from '@/services/alert';
import type { DraftPicture } from '@/services/pictures/draftPictures';
import { pickForForm } from '@/services/pictures/pickForForm';

interface AddTrainingModalProps {
  visible: boolean;
  onClose: () => void;
}

/** Submits a certificate, which a supervisor then checks. What was entered stays while the form is closed. */
export function AddTrainingModal({ visible, onClose }: AddTrainingModalProps) {
  const { user } = useAuth();
  const [typed, setTyped] = useState(EMPTY);
  const { document } = typed;
  const today = formatDateForDisplay(new Date());
  const entered = {
    ...typed,
    issueDate: typed.issueDate ?? today,
    expirationDate: typed.expirationDate ?? today,
  };
  const change = (changes: Partial<NewTraining>) => setTyped((held) => ({ ...held, ...changes }));
  const states = useLoaded(usStates()).data;

  const { save, isSending, keptAs } = useSave(
    async (id) => {
      if (!entered.trainingType) {
        showAlert('Missing Info', 'Please select a training type.');
        return false;
      }
      validateTrainingPayload(entered);
      const documentUri = document ? await uploadTrainingDocument(user!.chatUserId!, document) : undefined;
      await submitTraining({ ...entered, documentUri }, id);
      setTyped(EMPTY);
    },
    {
      entry: [typed, setTyped],
      // The user can close the form without a question, since the entry is kept as a draft.
      hasChanges: false,
      draftKey: `new training of ${user?.userId}`,
      isNew: true,
      failureTitle: 'Failed to submit training',
      success: () => ['Submitted', 'Your training has been submitted for review.'],
      then: onClose,
    },
  );

  async function attach() {
    const picked = await pickForForm({
      reason: 'Please allow access to your photo library to upload documents.',
      where: 'with the training that you were adding',
      draftKey: keptAs!,
      field: 'document',
      entered: typed,
    });
    if (picked) change({ document: picked });
  }

  return (
    <SheetModal visible={visible} onRequestClose={onClose}>
      <Screen
        header={<ScreenHeader title="Add New Training" onClose={onClose} />}
        isFooterMovable
        footer={<Button label="Submit Training for Review" busy={isSending} onPress={() => void save()} />}
      >
        <FormFields isSaving={isSending}>
          <Text color="textSecondary">When uploading National Registry documents</Text>
          <DropdownField
            label="Training Type"
            options={TRAINING_TYPES}
            value={entered.trainingType}
            onValueChange={(trainingType) => change({ trainingType })}
          />
          <DropdownField
            label="Issuing State"
            options={states ? getUSStateOptions() : []}
            value={entered.issuingState}
            onValueChange={(issuingState) => change({ issuingState })}
          />
          <DocumentTile isAttached={Boolean(document)} onPress={() => void attach()} />
          <Columns most={2} least={140}>
            <DateField
              label="Training Date"
              value={entered.issueDate}
              onChangeText={(issueDate) => change({ issueDate })}
            />
            <DateField
              label="Expiration Date"
              value={entered.expirationDate}
              onChangeText={(expirationDate) => change({ expirationDate })}
            />
          </Columns>
        </FormFields>
      </Screen>
    </SheetModal>
  );
}

interface NewTraining {
  trainingType: string;
  issuingState: string;
  /** Null stands for today, until another day is typed. */
  issueDate: string | null;
  expirationDate: string | null;
  document?: DraftPicture;
}

const EMPTY: NewTraining = {
  trainingType: '',
  issuingState: 'New York',
  issueDate: null,
  expirationDate: null,
};

/** Such as 7/04/2026. */
const formatDateForDisplay = (day: Date) =>
  `${day.getMonth() + 1}/${pad2(day.getDate())}/${day.getFullYear()}`;

function DocumentTile({ isAttached, onPress }: { isAttached: boolean; onPress: () => void }) {
  const color = isAttached ? 'success' : 'primary';
  return (
    <TouchableCard onPress={onPress}>
      <Column align="center" gap="xs">
        <Icon name={isAttached ? 'document-text' : 'cloud-upload-outline'} size={28} color={color} />
        <Text weight="semiBold" color={color}>
          {isAttached ? 'Document' : 'Click to Upload'}
        </Text>
        <Text size="note" color={isAttached ? 'success' : 'textSecondary'}>
          {isAttached ? 'Attached' : 'Document'}
        </Text>
      </Column>
    </TouchableCard>
  );
}

interface DateFieldProps {
  label: string;
  value: string;
  onChangeText: (text: string) => void;
}

const DateField = (props: DateFieldProps) => (
  <FormField placeholder="MM/DD/YYYY" keyboardType="numbers-and-punctuation" {...props} />
);
