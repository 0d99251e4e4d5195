/*
 * Shows which states are blocked on a date, lets a scheduler choose more of them with an optional
 * reason, and lifts single blocks. The draft belongs to the caller and is null while the sheet is
 * closed; the sheet hands the shown one to both its content and its footer. Both derive the
 * blocked and the chosen states through useBlocks, so the chips and the button agree. Sending
 * happens in the footer, but its state is held by the sheet, since the content is locked
 * meanwhile.
 */
import { useWindowDimensions } from 'react-native';

import {
  BLOCKABLE_STATES,
  blockDateStates,
  dateBlocks,
  unblockDateById,
  type DateBlock,
} from '@/api/scheduling/boards/capacity';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Section } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { ChoiceChip } from '@/components/fields/ChipSelect';
import { EditableRow } from '@/components/fields/EditableRow';
import { DraggableSheet } from '@/components/overlays/DraggableSheet';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useSending } from '@/components/forms/useSending';
import { useServerNow } from '@/contexts/data/useServerNow';
import { countOf } from '@/lib/text/countOf';
import { explainError } from '@/lib/text/errorText';
import { formatCalendarDay } from '@/lib/time/days';
import { toggled } from '@/lib/toggled';
import { askFirst } from '@/services/ask';
import { attempt } from '@/services/attempt';
import { colors } from '@/theme/tokens';

import { formatRelative } from './formatRelative';
import type { BlockDraft } from './useBlockDraft';

/**
 * Compared with the code of a failed request. This one is explained as a clash with another
 * scheduler, all others by the general error text.
 */
const ALREADY_BLOCKED = '23505';
/** With less height than this for its text, the sheet would hardly show a state between title and button. */
const LOW = 500;

/** Blocks a date for some states, and opens it again. */
export function BlockDateSheet({ draft: { draft, ...act } }: { draft: BlockDraft }) {
  // Held here and not in the button, because the chips and the reason must be disabled as well
  // while the request runs.
  const sending = useSending();
  // Larger type needs more height, so the height is divided by its scale: 800 at a scale of 2
  // counts as 400, and the sheet opens at 95% at once. At a scale of 1 it stays 800 and can also
  // rest at 75%.
  const { height, fontScale } = useWindowDimensions();
  return (
    <DraggableSheet
      source={draft}
      keyOf={({ date }) => date}
      stops={height / fontScale < LOW ? ['95%'] : ['75%', '95%']}
      onClose={act.close}
      footer={(shown) => <BlockButton {...shown} {...sending} clear={act.clear} />}
    >
      {(shown) => (
        <>
          <Column gap={2}>
            <Text size="title" weight="bold" heading={1}>
              Block date
            </Text>
            <Text color="textSecondary">{formatCalendarDay(shown.date, 'Monday, January 5, 2026')}</Text>
          </Column>
          <Blocks {...shown} {...act} isSending={sending.isSending} />
        </>
      )}
    </DraggableSheet>
  );
}

type Shown = NonNullable<BlockDraft['draft']>;

/** The states that are blocked on a date, and the chosen states that aren't among them. */
function useBlocks({ date, states }: Pick<Shown, 'date' | 'states'>) {
  // Until the blocks are loaded, active is undefined and blocked is empty, so chosen still holds
  // every state of the draft. Callers have to look at active before they rely on chosen.
  const { data, ...loaded } = useLoaded(dateBlocks(date));
  // Lifted blocks stay in the data with a removed_at and must not count as blocked.
  const active = data?.filter(({ removed_at }) => !removed_at);
  const blocked = active?.map(({ state }) => state) ?? [];
  // If the draft holds VT and NJ and somebody else blocks VT, only NJ is left as chosen. The draft
  // itself isn't changed by this.
  return { ...loaded, active, blocked, chosen: states.filter((state) => !blocked.includes(state)) };
}

type ButtonProps = Shown & ReturnType<typeof useSending> & Pick<BlockDraft, 'clear'>;

function BlockButton({ date, states, note, isSending, run, clear }: ButtonProps) {
  const { active, chosen, refresh } = useBlocks({ date, states });

  // Loading the blocks again takes the states that are now blocked out of chosen, so the next
  // press sends only the remaining ones.
  function tellFailure(error: unknown) {
    if ((error as { code?: string }).code === ALREADY_BLOCKED) {
      refresh();
      return {
        title: 'Already blocked',
        message: 'Someone else just blocked one of these states. Refreshing.',
      };
    }
    return { title: 'Couldn’t block', message: explainError(error, 'Please try again.') };
  }
  // Sends chosen and not the draft's states, which may include some that are blocked by now. A
  // note of nothing but spaces is sent as null. Clearing removes the draft of this date and leaves
  // the sheet open.
  const block = () =>
    run(() => blockDateStates({ date, stateAbbrs: chosen, reason: note.trim() || null }), {
      explain: tellFailure,
      then: clear,
    });

  // Also disabled while active is undefined, since chosen can't be relied on before the blocks are
  // known.
  return (
    <Button
      label={
        isSending
          ? 'Blocking…'
          : chosen.length === 0
            ? 'Select states to block'
            : `Block ${countOf(chosen.length, 'state')}`
      }
      disabled={chosen.length === 0 || isSending || !active}
      onPress={() => void block()}
    />
  );
}

type BlocksProps = Shown & Pick<BlockDraft, 'setStates' | 'writeNote'> & { isSending: boolean };

function Blocks({ date, states, note, setStates, writeNote, isSending }: BlocksProps) {
  // NotLoaded gets active in place of the raw data, so a date whose blocks have all been lifted
  // shows the text for none.
  const loaded = useBlocks({ date, states });
  // A chip toggles its state in chosen, not in the draft's states. The first press therefore also
  // drops states from the draft that were blocked in the meantime.
  const { active, blocked, chosen } = loaded;
  return (
    <>
      <Section title="Currently blocked">
        {active?.length ? (
          active.map((one) => <BlockRow key={one.id} block={one} />)
        ) : (
          <NotLoaded
            {...loaded}
            data={active}
            failedTitle="Couldn’t load blocks"
            empty={<Text color="textSecondary">No states are blocked for this date.</Text>}
          />
        )}
      </Section>
      <Section title="Block additional states">
        <Row wrap gap="sm">
          {BLOCKABLE_STATES.filter((state) => !blocked.includes(state)).map((state) => (
            <ChoiceChip
              key={state}
              label={state}
              isOneOfMany
              isFilled
              color={colors.hvRed}
              isChosen={chosen.includes(state)}
              disabled={isSending}
              onPress={() => setStates(toggled(chosen, state))}
            />
          ))}
        </Row>
      </Section>
      <EditableRow
        label="Reason (optional)"
        value={note}
        placeholder="Tap to add internal note"
        disabled={isSending}
        onPress={writeNote}
      />
    </>
  );
}

function BlockRow({ block }: { block: DateBlock }) {
  const { id, date, state, closure_type, reason, blocked_by_name, created_at } = block;
  // The age of a block is measured by the server's clock, so a phone that is set wrong doesn't
  // distort it.
  const now = useServerNow();
  // Any closure_type other than 'soft', also a missing one, reads as a hard block.
  const kind = closure_type === 'soft' ? 'Soft block' : 'Hard block';
  // Nothing is sent before the question is answered with yes. A block without a state is described
  // as one for all states.
  const remove = () =>
    askFirst(
      'Unblock?',
      `Unblock ${state ?? 'all states'} for ${formatCalendarDay(date, 'Monday, January 5, 2026')}?`,
      {
        yes: 'Unblock',
        isDestructive: true,
        then: () => attempt(() => unblockDateById(id), { failureTitle: 'Couldn’t unblock' }),
      },
    );
  return (
    <Row gap={12} padY="xs">
      <Badge label={state ?? 'ALL'} tone={colors.hvRed} />
      <Column fill gap={2}>
        <Text weight="medium">{reason ? `${kind} · ${reason}` : kind}</Text>
        <Text size="label" color="textSecondary">
          {(blocked_by_name ? `by ${blocked_by_name} · ` : '') + formatRelative(created_at, now)}
        </Text>
      </Column>
      <TextButton label="Unblock" onPress={remove} />
    </Row>
  );
}
