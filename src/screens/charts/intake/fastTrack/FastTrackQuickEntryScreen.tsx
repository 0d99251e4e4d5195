import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Button } from '@/components/basics/Button';
import { Column } from '@/components/basics/Box';
import { TextEditorRow } from '@/components/editors/TextEditorRow';
import { FormFields } from '@/components/forms/FormFields';
import { Columns } from '@/components/screen/Columns';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { Question } from '@/components/steps/StepPanel';
import { useBlockAutoReload } from '@/contexts/useBlockAutoReload';
import type { ScreenProps } from '@/lib/navigation/routes';
import { spacing } from '@/theme/tokens';
import type { ChartRoutes } from '@/screens/charts/routes';

import { SeenAtQuestion } from '../missed/SeenAtQuestion';

import { ComplaintQuestion } from './ComplaintQuestion';
import { InterventionsQuestion } from './InterventionsQuestion';
import { PatientDetails } from './PatientDetails';
import { PatientTypeQuestion } from './PatientTypeQuestion';
import { useCreateFastTrack } from './useCreateFastTrack';
import { useFastTrackForm } from './useFastTrackForm';

/** Charts something minor, such as a blister, on a single screen. */
export function FastTrackQuickEntryScreen({
  route,
  navigation,
}: ScreenProps<ChartRoutes, 'FastTrackQuickEntry'>) {
  const { eventId = '', seenAround, timeZone } = route.params ?? {};
  const entry = useFastTrackForm(route.params);
  const { isCreating, create } = useCreateFastTrack(entry, {
    eventId,
    isMissed: Boolean(seenAround),
    open: () => navigation.replace('ChartDetail', { chartId: entry.chartId }),
  });
  const fields = { form: entry.form, onChange: entry.change };
  useBlockAutoReload();

  return (
    <Screen
      maxWidth={FRAME_WIDTHS.wide}
      header={<ScreenHeader title="Fast Track" onBack={() => !isCreating && navigation.goBack()} />}
      footer={
        <Button label={isCreating ? 'Creating…' : 'Create Chart'} disabled={isCreating} onPress={create} />
      }
    >
      <FormFields isSaving={isCreating}>
        <Columns most={2} gapY={spacing.lg}>
          <Column gap="lg">
            <SeenAtQuestion
              {...{ seenAround, timeZone }}
              value={entry.form.seenAt}
              onChange={(seenAt) => entry.change({ seenAt })}
            />
            <PatientTypeQuestion {...fields} />
            <ComplaintQuestion {...fields} />
            <InterventionsQuestion {...fields} />
          </Column>
          <Column gap="lg">
            <PatientDetails {...fields} />
            <Question label="Notes (optional)">
              <TextEditorRow
                label="Notes"
                fieldKey="ftqNotes"
                title="Fast Track Notes"
                icon="document-text-outline"
                placeholder="Add notes..."
                value={entry.form.notes}
                onEdited={(notes) => entry.change({ notes })}
              />
            </Question>
          </Column>
        </Columns>
      </FormFields>
    </Screen>
  );
}
