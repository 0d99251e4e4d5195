import { useState } from 'react';

import { uploadMaintenanceRecord, VEHICLE_CATEGORIES } from '@/api/fleet';
import { Button } from '@/components/basics/Button';
import { ChipSelect } from '@/components/fields/ChipSelect';
import { FormField } from '@/components/fields/FormField';
import { useSave } from '@/components/forms/useSave';
import { FormFields } from '@/components/forms/FormFields';
import { Picture } from '@/components/pictures/Picture';
import { Screen } from '@/components/screen/Screen';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { isCalendarDay } from '@/lib/time/calendarDay';
import { showAlert } from '@/services/alert';
import { attempt } from '@/services/attempt';
import type { DraftPicture } from '@/services/pictures/draftPictures';
import { pickForForm } from '@/services/pictures/pickForForm';

import type { FieldOpsRoutes } from '../routes';
import { forFleetKeepers } from './access';

interface Draft {
  title: string;
  category: string;
  issueDate: string;
  expiryDate: string;
  file?: DraftPicture;
}

/** Files a photo of one of a vehicle's papers. */
export const VehicleRecordUploadScreen = forFleetKeepers(NewRecord);

function NewRecord({ route, navigation }: ScreenProps<FieldOpsRoutes, 'VehicleRecordUpload'>) {
  const { vehicleId } = route.params;
  const userId = useAuth().user?.userId;
  const [draft, setDraft] = useState<Draft>({
    title: '',
    category: 'inspection',
    issueDate: '',
    expiryDate: '',
  });
  const change = (changes: Partial<Draft>) => setDraft((held) => ({ ...held, ...changes }));
  const { save, isSending, keptAs } = useSave(
    async (id) => {
      const { title, category, issueDate, expiryDate, file } = draft;
      if (!file || !userId) return false;
      await uploadMaintenanceRecord(
        {
          vehicleId,
          category,
          title,
          issueDate: issueDate || null,
          expiryDate: expiryDate || null,
          file,
          uploadedBy: userId,
        },
        id,
      );
    },
    {
      entry: [draft, setDraft],
      draftKey: `paper of ${vehicleId}`,
      isNew: true,
      failureTitle: 'Upload failed',
      failureMessage: 'Try again',
      then: navigation.goBack,
    },
  );

  function submit() {
    const problem = problemOf(draft, Boolean(userId));
    if (problem) showAlert(...problem);
    else void save();
  }

  const pickPhoto = () =>
    attempt(async () => {
      const file = await pickForForm({
        reason: 'Allow photo access to attach a document.',
        where: 'with the record that you were adding',
        draftKey: keptAs!,
        field: 'file',
        entered: draft,
      });
      if (file) change({ file });
    });

  return (
    <Screen footer={<Button label="Save record" busy={isSending} onPress={submit} />}>
      <FormFields isSaving={isSending}>
        <FormField
          label="Title"
          placeholder="e.g. 2026 NJ Safety Inspection"
          value={draft.title}
          onChangeText={(title) => change({ title })}
        />
        <ChipSelect
          label="Category"
          isKept
          isFilled
          color="primary"
          options={VEHICLE_CATEGORIES.map(({ value }) => value)}
          displayLabels={VEHICLE_CATEGORIES.map(({ label }) => label)}
          value={draft.category}
          onChange={(category) => change({ category })}
        />
        <FormField
          label="Issue date (optional, YYYY-MM-DD)"
          placeholder="2026-01-15"
          autoCapitalize="none"
          value={draft.issueDate}
          onChangeText={(issueDate) => change({ issueDate })}
        />
        <FormField
          label="Expiry date (optional, YYYY-MM-DD)"
          placeholder="2027-01-15"
          autoCapitalize="none"
          value={draft.expiryDate}
          onChangeText={(expiryDate) => change({ expiryDate })}
        />
        <Button
          kind="secondary"
          icon="camera-outline"
          label={draft.file ? 'Change photo' : 'Attach photo'}
          onPress={() => void pickPhoto()}
        />
        {draft.file && <Picture source={draft.file.uri} label="The chosen photo" height={200} />}
      </FormFields>
    </Screen>
  );
}

const INVALID_DATE = 'Use YYYY-MM-DD, e.g. 2026-01-15.';

function problemOf(draft: Draft, isSignedIn: boolean): [title: string, message: string] | null {
  if (!draft.title.trim()) return ['Missing title', 'Give the record a short title.'];
  if (!draft.file) return ['Missing file', 'Attach a photo of the document.'];
  if (!isSignedIn) return ['Not signed in', 'Please sign in again.'];
  if (draft.issueDate && !isCalendarDay(draft.issueDate)) return ['Invalid issue date', INVALID_DATE];
  if (draft.expiryDate && !isCalendarDay(draft.expiryDate)) return ['Invalid expiry date', INVALID_DATE];
  return null;
}
