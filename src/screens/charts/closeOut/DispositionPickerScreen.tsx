import { useNavigation } from '@react-navigation/native';

import type { NativeChart } from '@/api/charts/chart';
import { NO_DISPOSITION, refusalDoubt, type ClosingKey } from '@/api/charts/rules/closeOut';
import { displayDisposition, DISPOSITION_PICKER_LABELS } from '@/api/charts/rules/dispositions';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Icon, type IconName } from '@/components/basics/Icon';
import { IconText } from '@/components/basics/IconText';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useColor } from '@/components/basics/useColor';
import { useSending } from '@/components/forms/useSending';
import { useChart } from '@/contexts/charts/ChartProvider';
import { ifStillHere } from '@/lib/navigation/ifStillHere';
import type { ScreenProps } from '@/lib/navigation/routes';
import { askFirst } from '@/services/ask';
import { ChangedMeanwhile } from '@/services/unsent/writeUnlessChanged';
import { tint } from '@/theme/tint';
import { radii } from '@/theme/tokens';

import { useChartAsRead } from '../entry/useChartAsRead';
import { LoadedChart } from '../LoadedChart';
import type { ChartRoutes } from '../routes';
import { CloseOutScreen } from './CloseOutScreen';

const TITLE = 'Patient Disposition';
const STILL_HERE = 'Patient Is Still Here';

/** Chooses how the patient left the crew's care. The next screen asks for the details, and saves. */
export function DispositionPickerScreen({
  route,
  navigation,
}: ScreenProps<ChartRoutes, 'DispositionPicker'>) {
  return (
    <LoadedChart chartId={route.params.chartId} title={TITLE} onBack={navigation.goBack}>
      {(chart) => <DispositionPickerInner chart={chart} />}
    </LoadedChart>
  );
}

interface DispositionChoice {
  key: ClosingKey;
  description: string;
  icon: IconName;
  /** Against medical advice. */
  isAma?: boolean;
}

const CHOICES: readonly DispositionChoice[] = [
  {
    key: 'DISCHARGE',
    description: 'Patient treated and released. No signatures required for fast-track charts.',
    icon: 'exit-outline',
  },
  {
    key: 'REFUSED_CARE',
    description: 'Patient declined recommended care (AMA).',
    icon: 'hand-left-outline',
    isAma: true,
  },
  {
    key: 'REFUSED_TRANSPORT',
    description: 'Patient was treated and declined transport to the hospital.',
    icon: 'car-outline',
    isAma: true,
  },
  {
    key: 'TRANSPORTED',
    description: 'Patient transferred to ambulance for hospital transport.',
    icon: 'medical-outline',
  },
  {
    key: 'ELOPED',
    description: 'Patient left medical area before disposition.',
    icon: 'walk-outline',
  },
  {
    key: 'DECEASED',
    description: 'Patient pronounced deceased on scene.',
    icon: 'heart-dislike-outline',
  },
];

function DispositionPickerInner({ chart }: { chart: NativeChart }) {
  const navigation = useNavigation();
  const { patchChart, refresh, isCompleted } = useChart();
  const { isSending, run } = useSending();
  const { readAgain, patchAsRead } = useChartAsRead(chart, ({ disposition }) => disposition);
  const doubt = refusalDoubt(chart);
  const open = (key: ClosingKey) => navigation.navigate('DispositionDetail', { chartId: chart.id, key });

  const acknowledge = (key: ClosingKey) =>
    run(() => patchChart({ disposition_capacity_ack: true }), {
      failureTitle: 'Could not record acknowledgement',
      then: ifStillHere(navigation, () => open(key)),
    });

  const goOn = () =>
    run(remove, {
      failureTitle: 'Could not remove disposition',
      then: ifStillHere(navigation, navigation.goBack),
    });

  /** Removes only the disposition that was asked about: a colleague may have set another since. */
  async function remove() {
    const now = await readAgain();
    if (now && now !== chart.disposition) {
      await refresh();
      throw new ChangedMeanwhile();
    }
    await patchAsRead(NO_DISPOSITION);
  }

  function choose({ key, isAma }: DispositionChoice) {
    if (key === 'DECEASED') confirmDeceased(() => open(key));
    else if (isAma && doubt) warnOfCapacity(doubt.warning, () => void acknowledge(key));
    else open(key);
  }

  return (
    <CloseOutScreen title={TITLE}>
      <Column gap={12}>
        {CHOICES.map((choice) => (
          <ChoiceRow
            key={choice.key}
            choice={choice}
            doubt={choice.isAma ? doubt?.badge : undefined}
            disabled={isSending || isCompleted}
            onPress={() => choose(choice)}
          />
        ))}
        {chart.disposition && (
          <Button
            kind="secondary"
            icon="arrow-undo-outline"
            label={STILL_HERE}
            busy={isSending}
            disabled={isCompleted}
            onPress={() => confirmStillHere(chart.disposition, goOn)}
          />
        )}
      </Column>
    </CloseOutScreen>
  );
}

function confirmDeceased(go: () => void) {
  askFirst(
    'Confirm Patient Deceased',
    'You are about to document this patient as deceased. This is a permanent, medico-legally significant record. Continue only if the patient has been pronounced deceased on scene.',
    { yes: 'Confirm Deceased', isDestructive: true, then: go },
  );
}

function confirmStillHere(disposition: string | null, go: () => void) {
  askFirst(STILL_HERE, `This removes "${displayDisposition(disposition)}" and its time from the chart.`, {
    yes: 'Remove',
    isDestructive: true,
    then: go,
  });
}

function warnOfCapacity(warning: string, go: () => void) {
  askFirst(
    'Capacity warning',
    `${warning}\n\nProceed only if you have an appropriate signer (guardian on scene, or capacity has been reassessed).`,
    { yes: 'I acknowledge and want to proceed', then: go },
  );
}

interface ChoiceRowProps {
  choice: DispositionChoice;
  /** Why this patient may not be able to make the choice, such as being a minor. */
  doubt?: string;
  disabled: boolean;
  onPress: () => void;
}

/** The rows are large, so that gloved fingers hit the right one. */
function ChoiceRow({ choice: { key, icon, description }, doubt, disabled, onPress }: ChoiceRowProps) {
  const backgroundColor = useColor('surface');
  const line = useColor('cardBorder');
  const alert = useColor('alert');
  return (
    <Touchable
      disabled={disabled}
      onPress={onPress}
      style={{
        minHeight: 84,
        padding: 12,
        borderWidth: doubt ? 2 : 1,
        borderRadius: radii.md,
        borderColor: doubt ? tint(alert, '60') : line,
        backgroundColor,
      }}
    >
      <Column gap={6}>
        <Row gap="sm">
          <Icon name={icon} size={26} color={doubt ? 'alert' : 'iconSecondary'} />
          <Text fill size="heading" weight="bold">
            {DISPOSITION_PICKER_LABELS[key]}
          </Text>
          <Icon name="chevron-forward" color="iconSecondary" />
        </Row>
        <Text size="label" color="textSecondary">
          {description}
        </Text>
        {doubt && (
          <IconText icon="warning" size="note" weight="semiBold" color="alert">
            {doubt}
          </IconText>
        )}
      </Column>
    </Touchable>
  );
}
