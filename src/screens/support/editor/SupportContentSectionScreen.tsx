import { useRef } from 'react';

import { deleteSupportItem, reorderSupportItems, sectionItems, type SupportItem } from '@/api/support/items';
import { SUPPORT_SECTION_LABELS } from '@/api/support/sections';
import { Text } from '@/components/basics/Text';
import { LoadedList } from '@/components/lists/LoadedList';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { showAtOnce } from '@/contexts/data/showAtOnce';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';
import { movedBehind } from '@/lib/state/movedBehind';
import { showAlert } from '@/services/alert';
import { askFirst } from '@/services/ask';
import { attempt } from '@/services/attempt';
import { lookBeforeTelling, writeInTurn } from '@/services/unsent/lostAnswer';

import type { SupportRoutes } from '../routes';
import { forEditors } from './access';
import { EditedItemRow } from './EditedItemRow';

type Props = ScreenProps<SupportRoutes, 'SupportContentSection'>;

export const SupportContentSectionScreen = forEditors(SectionItems);

/** One section's items, also the hidden ones, in the order in which everybody sees them. */
function SectionItems({ route, navigation }: Props) {
  const { section } = route.params;
  const read = sectionItems(section);
  const items = useLoaded(read);
  const lastOrder = useRef<string[]>([]);
  const addItem = () => navigation.navigate('SupportContentForm', { section });

  function move(item: SupportItem, after: SupportItem | null) {
    const idsOf = (sorted: SupportItem[]) => sorted.map(({ id }) => id);
    const ids = idsOf(movedBehind(items.data ?? [], item, after));
    // Items that were added meanwhile come last.
    const placeOf = ({ id }: SupportItem) => (ids.includes(id) ? ids.indexOf(id) : ids.length);
    const inOrder = (now: SupportItem[]) => [...now].sort((one, other) => placeOf(one) - placeOf(other));
    async function write() {
      try {
        await reorderSupportItems(ids);
      } catch (failure) {
        // The order isn't just sent again, since that could undo a later change.
        const isSorted = async () => idsOf(await read.load()).join() === ids.join() || null;
        if (!(await lookBeforeTelling(failure, isSorted))) throw failure;
      }
    }
    lastOrder.current = ids;
    const writeLast = () => writeInTurn(`order of ${section}`, write);
    void attempt(() => showAtOnce(read, inOrder, writeLast, { again: true }), {
      failureTitle: 'Error',
      failureMessage: 'Failed to save order.',
      // If the user has changed the order again since, they don't need to know that an earlier change failed.
      tell: (title, message) => lastOrder.current === ids && showAlert(title, message),
    });
  }

  return (
    <Screen
      scroll={false}
      header={
        <ScreenHeader
          title={SUPPORT_SECTION_LABELS[section]}
          onBack={navigation.goBack}
          rightIcon="add"
          rightLabel="Add Item"
          onRightPress={addItem}
        />
      }
    >
      <LoadedList<SupportItem>
        {...items}
        isDense
        keyOf={({ id }) => id}
        onMove={move}
        renderItem={(item) => (
          <EditedItemRow
            item={item}
            onPress={() => navigation.navigate('SupportContentForm', { section, item })}
            onDelete={() => askToDelete(item)}
          />
        )}
        empty={
          <EmptyState
            icon="document-outline"
            title="No items yet."
            action={{ label: 'Add First Item', onPress: addItem }}
          />
        }
      >
        {items.data && items.data.length > 1 ? (
          <Text size="note" color="textSecondary" align="center">
            Hold to reorder
          </Text>
        ) : undefined}
      </LoadedList>
    </Screen>
  );
}

function askToDelete({ id, title }: SupportItem): void {
  askFirst('Delete Item', `Delete "${title}"? This cannot be undone.`, {
    yes: 'Delete',
    isDestructive: true,
    then: () =>
      attempt(() => deleteSupportItem(id), {
        failureTitle: 'Error',
        failureMessage: 'Failed to delete item.',
      }),
  });
}
