/*
 * Second step of a flag-down: the crew says how it reaches the patient, a tent also names
 * colleagues who come along, and the call is created. The choices live in the parent and come in
 * as props with callbacks, so they survive going back to the first step. Only the list of
 * colleagues is loaded here, and only for a tent.
 */
import type { ArrivalMode } from '@/api/crew/flagdown';
import { fetchTentCrewCandidates, type TentCrewCandidate } from '@/api/crew/tent';
import { getUnitStatusColor, getUnitStatusTextColor } from '@/api/dispatch/vocabulary';
import { Badge } from '@/components/basics/Badge';
import { SectionTitle } from '@/components/basics/SectionTitle';
import type { FlagdownContext } from '@/contexts/crew/useFlagdownContext';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { LegacyUserId } from '@/lib/ids';
import type { Coordinates } from '@/lib/places/coordinates';
import type { Read } from '@/services/data/reads';
import { spacing } from '@/theme/tokens';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { TouchableChoice } from '@/components/basics/TouchableChoice';
import { OptionRow } from '@/components/lists/OptionRow';
import { toggled } from '@/lib/toggled';

import { formatPosition } from './ConfirmStep';

/**
 * `mode` is what the choice reports to the parent. `status` is only shown as a badge on the card;
 * choosing a card changes no unit's status by itself.
 */
interface Mode {
  mode: ArrivalMode;
  title: string;
  description: string;
  /** What the unit's status becomes. */
  status: string;
}

/**
 * The cards appear in this order, from farthest from the patient to nearest. The sheet's tests
 * find the radios by the start of these titles, so a new wording must be changed there as well.
 */
const MODES: Mode[] = [
  {
    mode: 'sent',
    title: 'Sent to the patient',
    description: 'Someone directed me nearby — I need to locate them.',
    status: 'En Route',
  },
  {
    mode: 'escorting',
    title: 'Being escorted',
    description: 'Someone is physically taking me to the patient.',
    status: 'On Scene',
  },
  {
    mode: 'with_patient',
    title: 'Already with patient',
    description: 'Patient is right in front of me now.',
    status: 'Patient Contact',
  },
];

/**
 * The keys also form the type of `phase`, so a phase without a label here doesn't compile.
 */
const PHASES = { describing: 'Generating description…', creating: 'Creating…' };

/**
 * The props for the colleagues are part of this step's own, so that they can be gathered in one
 * rest object and handed on unchanged.
 */
interface ArrivalStepProps extends CompanionsProps {
  context: FlagdownContext;
  position: Coordinates;
  mode: ArrivalMode;
  onModeChange: (mode: ArrivalMode) => void;
  /** What is happening while the call is being created, and otherwise null. */
  phase: keyof typeof PHASES | null;
  onBack: () => void;
  onCreate: () => void;
}

export function ArrivalStep({
  context,
  position,
  mode,
  onModeChange,
  phase,
  onBack,
  onCreate,
  ...companions
}: ArrivalStepProps) {
  // While `phase` is set, its label replaces "Create Incident" and Back is disabled, so the crew
  // can't return to the first step in the middle of sending. The position is repeated above the
  // button, because the map is no longer in view.
  return (
    <Column gap="md">
      <Text size="title" weight="bold" heading={2}>
        How are you reaching the patient?
      </Text>
      <Column gap="sm" role="radiogroup">
        {MODES.map((one) => (
          <ModeCard
            key={one.mode}
            {...one}
            isChosen={one.mode === mode}
            onPress={() => onModeChange(one.mode)}
          />
        ))}
      </Column>
      {context.kind === 'tent' && <Companions facilityId={context.facilityBubbleId} {...companions} />}
      <Text size="note" color="textQuiet">{`Incident will be created at ${formatPosition(position)}`}</Text>
      <Button
        icon="flag"
        label={phase ? PHASES[phase] : 'Create Incident'}
        busy={phase !== null}
        onPress={onCreate}
      />
      <Button kind="secondary" label="Back" disabled={phase !== null} onPress={onBack} />
    </Column>
  );
}

interface ModeCardProps extends Omit<Mode, 'mode'> {
  isChosen: boolean;
  onPress: () => void;
}

/**
 * The parent binds the mode into `onPress`, so the card knows only whether it is chosen. The badge
 * uses the same colours for a unit status as the dispatch vocabulary.
 */
function ModeCard({ title, description, status, isChosen, onPress }: ModeCardProps) {
  return (
    <TouchableChoice
      isChosen={isChosen}
      look="faint"
      color="accent"
      background="card"
      onPress={onPress}
      style={{ padding: spacing.md }}
    >
      <Row gap={12}>
        <Icon
          name={isChosen ? 'radio-button-on' : 'radio-button-off'}
          size={24}
          color={isChosen ? 'accent' : 'iconSecondary'}
        />
        <Column fill gap="xs">
          <Text size="action" weight="semiBold">
            {title}
          </Text>
          <Text size="label" color="textSecondary">
            {description}
          </Text>
          <Row>
            <Badge
              isFilled
              label={status}
              tone={getUnitStatusColor(status)}
              ink={getUnitStatusTextColor(status)}
            />
          </Row>
        </Column>
      </Row>
    </TouchableChoice>
  );
}

/**
 * The selection holds ids only. The names come from the loaded list, so a selected id that isn't
 * in that list has no row.
 */
interface CompanionsProps {
  userId: LegacyUserId;
  companions: LegacyUserId[];
  onCompanionsChange: (companions: LegacyUserId[]) => void;
}

/**
 * The name contains both arguments of the request, so reads for different tents or different users
 * don't share a name.
 */
const candidatesAt = (facilityId: string, userId: LegacyUserId): Read<TentCrewCandidate[]> => ({
  name: ['shifts', 'tent', facilityId, 'companions', userId],
  load: () => fetchTentCrewCandidates(facilityId, userId),
});

function Companions({
  facilityId,
  userId,
  companions,
  onCompanionsChange,
}: CompanionsProps & { facilityId: string }) {
  // An answer with nobody in it differs from no answer yet: without data, the length is undefined
  // and the remark about no other staff stays away. A failed load only adds a line of text. The
  // call can still be created without companions.
  const { data, failed } = useLoaded(candidatesAt(facilityId, userId));
  // A whole new list goes up, not a single id, because the parent replaces its state with what it
  // gets.
  const toggle = (id: LegacyUserId) => onCompanionsChange(toggled(companions, id));
  return (
    <Column gap="xs">
      <SectionTitle title="Anyone else with you?" />
      {failed && <Text color="textQuiet">The list of colleagues could not be loaded.</Text>}
      {data?.length === 0 && <Text color="textQuiet">No other tent staff on-shift right now.</Text>}
      {data?.map(({ bubbleUserId, fullName, clockedIn }) => (
        <OptionRow
          key={bubbleUserId}
          isOneOfMany
          label={clockedIn ? `${fullName} · Checked in` : fullName}
          selected={companions.includes(bubbleUserId)}
          onPress={() => toggle(bubbleUserId)}
        />
      ))}
    </Column>
  );
}
