/*
 * Corrects one line of an order in a dialog that offers either sizes or replacement products,
 * depending on the mode it was opened with. A choice is written at once, with no separate confirm
 * step. Both kinds of write go through the same sending state, which disables the choices and the
 * Cancel button while a write runs. The dialog closes through `onClose`, which its owner must use
 * to remove it.
 */
import { formatPrice } from '@/api/uniforms/amounts';
import { resolveItemName, type UniformOrderItem } from '@/api/uniforms/items';
import { setItemSize, swapItem } from '@/api/uniforms/lines';
import { ALL_SIZES, allProducts, type Product } from '@/api/uniforms/products';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Section } from '@/components/basics/SectionTitle';
import { ChipSelect } from '@/components/fields/ChipSelect';
import { useSending } from '@/components/forms/useSending';
import { ListRow } from '@/components/lists/ListRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { Dialog } from '@/components/overlays/Dialog';
import { NotLoaded } from '@/components/states/NotLoaded';
import { LoadingState } from '@/components/states/LoadingState';
import { useLoadedOverScreens } from '@/contexts/data/useLoaded';

export interface ItemEdit {
  item: UniformOrderItem;
  /**
   * Picks both the list shown and the write made: `size` leads to `setItemSize`, `swap` to
   * `swapItem`.
   */
  mode: 'size' | 'swap';
}

interface EditItemDialogProps {
  edit: ItemEdit;
  onClose: () => void;
}

/** Gives a line another size, or puts another product in its place. Its price and status stay. */
export function EditItemDialog({ edit: { item, mode }, onClose }: EditItemDialogProps) {
  const { isSending, run } = useSending();
  const name = resolveItemName(item);

  // Shared by both writes, so they report failure and close the dialog in the same way. The write
  // is passed as a function so that `run` starts it.
  const save = (write: () => Promise<void>, failureMessage: string) =>
    void run(write, { failureTitle: 'Error', failureMessage, then: onClose });
  // Choosing the current size closes the dialog without a write: for an item of size M, tapping M
  // sends nothing, while tapping L does.
  const setSize = (size: string) =>
    size === item.size ? onClose() : save(() => setItemSize(item.id, size), 'Failed to update size.');
  const swapFor = ({ id }: Product) => save(() => swapItem(item.id, id), 'Failed to swap item.');

  return (
    <Dialog title={item.size ? `${name} (${item.size})` : name} onClose={onClose}>
      {isSending && <LoadingState label="Saving..." />}
      {mode === 'size' ? (
        <Section title="Select New Size">
          <ChipSelect
            isKept
            options={ALL_SIZES}
            value={item.size ?? ''}
            disabled={isSending}
            onChange={setSize}
          />
        </Section>
      ) : (
        <Section title="Select Replacement Product">
          <Products replaced={item} disabled={isSending} onChoose={swapFor} />
        </Section>
      )}
      <Button kind="plain" label="Cancel" disabled={isSending} onPress={onClose} />
    </Dialog>
  );
}

interface ProductsProps {
  replaced: UniformOrderItem;
  disabled: boolean;
  onChoose: (product: Product) => void;
}

function Products({ replaced, disabled, onChoose }: ProductsProps) {
  const loaded = useLoadedOverScreens(allProducts);
  const { data } = loaded;
  // Stands in for the list as long as there is no data. An empty catalog is still an array, so it
  // gets past this check and shows an empty group.
  if (!data) return <NotLoaded {...loaded} />;
  // Leaves out the product being replaced. The line may name it by `productId`, or its `item` may
  // hold either the product's `id` or its `bubbleId`, so all three are compared. With no
  // `productId` and an `item` of "b7", the product whose `bubbleId` is "b7" is still left out.
  const others = data.filter(
    ({ id, bubbleId }) => ![replaced.item, replaced.productId].includes(id) && bubbleId !== replaced.item,
  );
  return (
    <Column>
      <RowGroup>
        {others.map((product) => (
          <ListRow
            key={product.id}
            title={product.name}
            value={product.price > 0 ? formatPrice(product.price) : undefined}
            disabled={disabled}
            onPress={() => onChoose(product)}
          />
        ))}
      </RowGroup>
    </Column>
  );
}
