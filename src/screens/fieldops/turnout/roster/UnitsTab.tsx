/*
 * Shows the units' cards in columns, with a button above to regenerate the roster and, where
 * narcotics are involved, one below to export their log. It holds what the cards share: whose
 * equipment is unfolded and which unit's history is open. Dismissals go up to the roster screen,
 * which filters the tours and passes the shorter list back down. Regenerating clears those
 * dismissals and loads the crews anew.
 */
import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';

import { deriveInitials } from '@/api/dispatch/creation';
import { eventCrews, type UnitTour } from '@/api/turnout/crews';
import { equippedOf, tourKey } from '@/api/turnout/roster';
import type { CrewTurnout, TurnoutLogEntry } from '@/api/turnout/turnouts';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { UnitHistoryBottomSheet } from '@/components/dispatch/UnitHistoryBottomSheet';
import { useSending } from '@/components/forms/useSending';
import { LoadedList } from '@/components/lists/LoadedList';
import { useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { EmptyState } from '@/components/states/EmptyState';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { LegacyUserId } from '@/lib/ids';
import { askFirst } from '@/services/ask';
import { loadNow } from '@/services/data/reads';
import { showPaper } from '@/services/showPaper';

import type { Reading } from './CrewTurnoutListScreen';
import { UnitStatusCard } from './UnitStatusCard';

interface UnitsTabProps {
  reading: Reading;
  eventId: string;
  /**
   * Undefined until the turnouts have loaded too, even if the crews are there already. Otherwise
   * the cards would show everybody as pending for want of data.
   */
  tours: readonly UnitTour[] | undefined;
  turnouts: readonly CrewTurnout[];
  /**
   * Read here for its narcotics actions alone. An entry such as `narcotics_signed_in` keeps the
   * export button on screen even when no turnout has a kit.
   */
  log: readonly TurnoutLogEntry[];
  onDismiss: (tour: UnitTour) => void;
  /** Shows dismissed units again. */
  onRestore: () => void;
}

/** Today's units, each with its crew and what it needs next. */
export function UnitsTab({ reading, eventId, tours, turnouts, log, onDismiss, onRestore }: UnitsTabProps) {
  const { navigate } = useNavigation();
  const { user } = useAuth();
  // The tour whose history is open; null keeps the sheet closed.
  const [inHistory, setInHistory] = useState<UnitTour | null>(null);
  // One value for all cards, so at most one person's equipment is unfolded in the whole tab.
  const [opened, setOpened] = useState<LegacyUserId | null>(null);
  const equipped = equippedOf(turnouts);
  // The narcotics log stays in reach once all kits are back: only then it is complete.
  const hasNarcotics =
    turnouts.some(({ narcoticsKit }) => narcoticsKit) ||
    log.some(({ action }) => action.startsWith('narcotics'));

  // Asks first, because the card leaves the roster at once. The question names the button that
  // brings it back; its wording must match that button's label.
  const confirmDismissal = (tour: UnitTour) =>
    askFirst(
      'Dismiss Tour',
      `Remove ${tour.unitIdSearchable} from the turnout roster? You can restore it by tapping "Regenerate Roster".`,
      { yes: 'Dismiss', isDestructive: true, then: () => onDismiss(tour) },
    );

  // The sheet is a sibling of the list rather than part of a card, so one sheet serves all units.
  // While it is closed there is no unit, hence the fallbacks for its ID and label.
  return (
    <>
      <LoadedList
        {...reading}
        data={tours}
        columns={useColumns()}
        maxWidth={FRAME_WIDTHS.wide}
        keyOf={tourKey}
        renderItem={(tour) => (
          <UnitStatusCard
            tour={tour}
            eventId={eventId}
            equipped={equipped}
            opened={opened}
            onOpen={setOpened}
            onIssueTurnout={() => navigate('CrewTurnoutWizard', { eventId, tour: tourKey(tour) })}
            onHistory={() => setInHistory(tour)}
            onDismiss={() => confirmDismissal(tour)}
          />
        )}
        empty={<EmptyState icon="car-outline" title="No units with crew assigned" />}
        footer={hasNarcotics ? <NarcoticsLogButton eventId={eventId} /> : undefined}
      >
        <RegenerateButton eventId={eventId} onRestore={onRestore} />
      </LoadedList>
      <UnitHistoryBottomSheet
        visible={inHistory !== null}
        unitBubbleId={inHistory?.unitBubbleId}
        unitLabel={inHistory?.unitIdSearchable ?? ''}
        eventId={eventId}
        actorId={user?.userId ?? ''}
        actorInitials={deriveInitials(user?.firstName || user?.email || '')}
        onClose={() => setInHistory(null)}
      />
    </>
  );
}

function RegenerateButton({ eventId, onRestore }: Pick<UnitsTabProps, 'eventId' | 'onRestore'>) {
  const { isSending, run } = useSending();
  const regenerate = () =>
    run(
      async () => {
        // Runs before the load, so dismissed units come back even if loading then fails.
        onRestore();
        // Awaited inside `run`, so that the button stays busy and the success message waits until
        // the crews are there.
        await loadNow(eventCrews(eventId));
      },
      {
        failureTitle: 'Error',
        failureMessage: 'Failed to regenerate roster.',
        success: () => [
          'Roster Regenerated',
          'Crew assignments have been refreshed from the latest shift data.',
        ],
      },
    );
  return (
    <Column gap="xs">
      <Button
        kind="secondary"
        icon="refresh"
        label="Regenerate Roster"
        busy={isSending}
        onPress={() => void regenerate()}
      />
      <Text size="note" color="textSecondary" align="center">
        If shifts have been changed, regenerate to get the most up-to-date roster.
      </Text>
    </Column>
  );
}

/**
 * Requests the event's narcotics log as a paper to show. It has its own sending state, so a slow
 * export doesn't make the regenerate button busy.
 */
function NarcoticsLogButton({ eventId }: { eventId: string }) {
  const { isSending, run } = useSending();
  return (
    <Button
      kind="caution"
      icon="document-text-outline"
      label="Export Narcotics Log"
      busy={isSending}
      onPress={() =>
        void run(() => showPaper('narcotics-log-pdf', { event_id: eventId }), {
          failureTitle: 'Narcotics log unavailable',
        })
      }
    />
  );
}
