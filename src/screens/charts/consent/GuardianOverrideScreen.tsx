import { useState } from 'react';

import { recordGuardianWaiver } from '@/api/charts/guardians';
import { fetchOwnProfileId } from '@/api/ownProfile';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { TouchableChoice } from '@/components/basics/TouchableChoice';
import { FramedTextField } from '@/components/fields/TextField';
import { FormFields } from '@/components/forms/FormFields';
import { useSave } from '@/components/forms/useSave';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { ChartProvider, useChart } from '@/contexts/charts/ChartProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { Remark } from '@/components/states/Remark';

import { entryKey } from '../entry/draftKeys';
import type { ChartRoutes } from '../routes';

import { ConsentLabel } from './ConsentLabel';

export const OVERRIDE_REASON_PRESETS = [
  'Guardian unreachable',
  'Minor unaccompanied, no guardian on scene',
  'Guardian declined to respond',
] as const;

/** Lets a minor be discharged without their guardian's consent, for a reason that stays on the chart. */
export function GuardianOverrideScreen(props: ScreenProps<ChartRoutes, 'GuardianOverride'>) {
  return (
    <ChartProvider chartId={props.route.params.chartId}>
      <GuardianOverrideForm {...props} />
    </ChartProvider>
  );
}

function GuardianOverrideForm({ route, navigation }: ScreenProps<ChartRoutes, 'GuardianOverride'>) {
  const { chartId } = route.params;
  const { chart } = useChart();
  const [reason, setReason] = useState('');
  const { save, isSending } = useSave(
    async (id) => recordGuardianWaiver(chartId, reason.trim(), await fetchOwnProfileId(), id),
    {
      entry: [reason, setReason],
      draftKey: entryKey('guardian', chartId, 'override'),
      failureTitle: 'Could not record override',
      then: () => navigation.goBack(),
    },
  );

  return (
    <Screen
      header={
        <ScreenHeader
          title="Override Guardian Auth"
          subtitle={chart?.patientRecord}
          onBack={() => navigation.goBack()}
        />
      }
      footer={
        <Button
          kind="stop"
          label="Record Override & Allow Discharge"
          busy={isSending}
          missing={!reason.trim() && 'Enter a reason.'}
          onPress={() => void save()}
        />
      }
    >
      <FormFields isSaving={isSending}>
        <Remark icon="warning" color="alert">
          This discharges a flagged minor WITHOUT guardian authorization. Your name, the time, and the reason
          below are recorded on the chart. Use only when consent genuinely cannot be obtained.
        </Remark>
        <Column gap="sm">
          <ConsentLabel text="Reason (required)" />
          {OVERRIDE_REASON_PRESETS.map((preset) => (
            <PresetButton
              key={preset}
              label={preset}
              isChosen={preset === reason}
              onPress={() => setReason(preset)}
            />
          ))}
          <FramedTextField
            accessibilityLabel="Reason"
            placeholder="Or type a specific reason…"
            value={reason}
            onChangeText={setReason}
            multiline
            style={{ minHeight: 96 }}
          />
        </Column>
      </FormFields>
    </Screen>
  );
}

function PresetButton({
  label,
  isChosen,
  onPress,
}: {
  label: string;
  isChosen: boolean;
  onPress: () => void;
}) {
  return (
    <TouchableChoice
      isChosen={isChosen}
      color="primary"
      border="inputBorder"
      onPress={onPress}
      style={{ minHeight: 56, paddingHorizontal: 16, paddingVertical: 8 }}
    >
      <Text size="action" weight={isChosen ? 'semiBold' : 'medium'}>
        {label}
      </Text>
    </TouchableChoice>
  );
}
