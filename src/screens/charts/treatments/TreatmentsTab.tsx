/*
 * Lists a chart's treatments as cards, below the entries that were begun and not finished. Adding,
 * editing and carrying on all lead to the same 'AddTreatment' route and differ only in the
 * parameters they pass. Once the chart is completed, the cards can't be pressed and the add button
 * is gone, so the list is there to read. The order is the one `useChart` gives; nothing is sorted
 * here.
 */
import { useNavigation } from '@react-navigation/native';

import { treatmentDetails } from '@/api/charts/rules/treatmentText';
import { treatmentTypes, type Treatment, type TreatmentType } from '@/api/charts/treatments';
import { Column, Row } from '@/components/basics/Box';
import { ADD_BUTTON_ROOM, FloatingAddButton } from '@/components/basics/FloatingAddButton';
import type { IconName } from '@/components/basics/Icon';
import { IconDisc } from '@/components/basics/IconDisc';
import { Text } from '@/components/basics/Text';
import { TouchableCard } from '@/components/basics/TouchableCard';
import { Screen } from '@/components/screen/Screen';
import { EmptyState } from '@/components/states/EmptyState';
import { useChart } from '@/contexts/charts/ChartProvider';
import { useLoaded } from '@/contexts/data/useLoaded';
import { colors } from '@/theme/tokens';

import { entriesOf } from '../entry/draftKeys';
import { EntryState } from '../entry/EntryState';
import { KeptEntries } from '../entry/KeptEntries';
import { useMomentOf } from '../entry/useMomentOf';
import type { TreatmentEntry } from './treatmentEntry';

/** What was done for the patient, the newest first. */
export function TreatmentsTab() {
  const { chart, treatments, isCompleted, isRefreshing, refresh } = useChart();
  const { navigate } = useNavigation();
  // Empty until loaded. The cards don't wait for it: they show the treatment's own type key and a
  // general icon meanwhile.
  const { data: types = [] } = useLoaded(treatmentTypes);
  // Stands after the hooks, which must run in the same order on every render.
  if (!chart) return null;

  const openAddTreatment = () => navigate('AddTreatment', { chartId: chart.id });
  // The treatment travels as JSON text, which `AddTreatmentScreen` parses again. The form
  // therefore starts from a copy made at the tap and doesn't follow later changes in the chart.
  const open = (treatment: Treatment) =>
    navigate('AddTreatment', { chartId: chart.id, existingTreatment: JSON.stringify(treatment) });

  // `what` is the id of a treatment being edited, or "new" followed by a type. Ids are tried
  // first. Otherwise the leading "new" is cut off: "newsplint" preselects "splint", and "new"
  // alone gives an empty type. `chart!` is needed because the check for null above doesn't carry
  // over into a function declaration.
  function carryOn(what: string) {
    const existing = treatments.find(({ id }) => id === what);
    if (existing) open(existing);
    else navigate('AddTreatment', { chartId: chart!.id, preselectedType: what.replace(/^new/, '') });
  }

  return (
    <Column fill>
      <Screen isRefreshing={isRefreshing} refresh={refresh}>
        <KeptEntries<TreatmentEntry>
          draftsOf={entriesOf('treatment', chart.id)}
          name="a treatment"
          timeOf={({ performedAt }) => performedAt}
          onContinue={carryOn}
        />
        {treatments.length === 0 && <EmptyState icon="medkit-outline" title="No treatments documented" />}
        {treatments.map((treatment) => (
          <TreatmentCard
            key={treatment.id}
            treatment={treatment}
            type={types.find(({ key }) => key === treatment.treatmentType)}
            onPress={isCompleted ? undefined : () => open(treatment)}
          />
        ))}
        {!isCompleted && <Column style={{ height: ADD_BUTTON_ROOM }} />}
      </Screen>
      {!isCompleted && <FloatingAddButton label="Add treatment" onPress={openAddTreatment} />}
    </Column>
  );
}

interface TreatmentCardProps {
  treatment: Treatment;
  /** Undefined if the catalog doesn't have the treatment's type, or isn't loaded. */
  type: TreatmentType | undefined;
  /**
   * Left out for a completed chart, which makes the card plain text.
   */
  onPress?: () => void;
}

/**
 * Only the type and the time are certain to show; the details, the performer and the notes each
 * drop out if empty. The full opacity keeps a card that can't be pressed as readable as the
 * others. The catalog's icon is cast and not checked, so the fallback covers only an absent one,
 * not an unknown name.
 */
function TreatmentCard({ treatment, type, onPress }: TreatmentCardProps) {
  const momentOf = useMomentOf();
  const details = treatmentDetails(treatment);
  return (
    <TouchableCard
      // A card that can't be pressed is no button: in a browser, nothing inside a disabled button can be tapped.
      accessibilityRole={onPress ? 'button' : 'none'}
      disabled={!onPress}
      disabledOpacity={1}
      onPress={onPress}
    >
      <Row gap="md" align="start">
        <IconDisc icon={(type?.icon as IconName) ?? 'ellipsis-horizontal'} color={colors.hvRed} size={44} />
        <Column fill gap="xs">
          <Row wrap gap="sm" justify="between">
            <Text shrink weight="medium" color="textSecondary">
              {type?.name ?? treatment.treatmentType}
            </Text>
            <Text size="action" weight="semiBold">
              {momentOf(treatment.performedAt)}
            </Text>
          </Row>
          {details !== '' && (
            <Text size="title" weight="bold">
              {details}
            </Text>
          )}
          {treatment.performerName && (
            <Text size="note" color="textQuiet">
              {`by ${treatment.performerName}`}
            </Text>
          )}
          <EntryState record={treatment} />
          {treatment.notes && <Text style={{ fontStyle: 'italic' }}>{treatment.notes}</Text>}
        </Column>
      </Row>
    </TouchableCard>
  );
}
