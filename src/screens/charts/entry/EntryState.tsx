import type { Writers } from '@/api/charts/writers';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { useUnsentLine } from '@/components/states/notSentYet';
import { useChart } from '@/contexts/charts/ChartProvider';
import { discardEntry, entries } from '@/contexts/charts/entries';
import type { UnsentEntry } from '@/contexts/charts/unsentEntry';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { AccountId } from '@/lib/ids';
import { useStore } from '@/lib/state/store';

import { askToDiscard } from './askToDiscard';
import { useMomentOf } from './useMomentOf';

interface Documented extends Writers {
  id: string;
  /** Who gave the treatment, if the card around this line shows that already. */
  performedBy?: AccountId | null;
}

/** Who answers for a record, and whether the server has it. */
export function EntryState({ record }: { record: Documented }) {
  const { unsent, writers } = useChart();
  const { user } = useAuth();
  const momentOf = useMomentOf();
  const waiting = unsent.find(({ id }) => id === record.id);
  const { enteredBy, changedBy, changedAt } = record;
  const { performedBy } = record;
  const own = enteredBy === user?.chatUserId ? user?.firstName : undefined;
  const writer = enteredBy && enteredBy !== performedBy && (writers[enteredBy] ?? own);
  const entered = writer && `${performedBy ? 'entered by' : 'by'} ${writer}`;
  const changed =
    changedBy && changedAt && `corrected by ${writers[changedBy] ?? 'a colleague'}, ${momentOf(changedAt)}`;
  if (!entered && !changed && !waiting) return null;
  return (
    <Column gap="xs">
      {(entered || changed) && (
        <Text size="note" color="textSecondary">
          {[entered, changed].filter(Boolean).join(' · ')}
        </Text>
      )}
      {waiting && <Waiting {...waiting} />}
    </Column>
  );
}

function Waiting({ id, refusal, steps }: UnsentEntry) {
  const isLate = useStore(entries.late)[id];
  const discard = () => askToDiscard(() => discardEntry(id));
  const isDeletion = steps.at(-1)?.act === 'delete';
  const unsentLine = useUnsentLine();
  const state = isLate ? unsentLine : 'Being sent…';
  return (
    <Row role="status" gap="sm">
      <Icon
        name={refusal || isLate ? 'cloud-offline-outline' : 'cloud-upload-outline'}
        size={20}
        color="alert"
      />
      <Text fill weight="semiBold" color="alert">
        {refusal ? `${isDeletion ? 'Not deleted' : 'Not in the chart'}: ${refusal}` : state}
      </Text>
      {refusal && isDeletion && <TextButton label="Keep it" onPress={() => discardEntry(id)} />}
      {refusal && !isDeletion && <TextButton label="Discard" color="destructive" onPress={discard} />}
    </Row>
  );
}
