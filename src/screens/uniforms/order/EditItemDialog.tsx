import { formatPrice } from '@/api/uniforms/amounts';
import { resolveItemName, type UniformOrderItem } from '@/api/uniforms/items';
import { updateAdminOrderItem } from '@/api/uniforms/lines';
import type { UniformOrder } from '@/api/uniforms/order';
import { ALL_SIZES, allProducts, type Product } from '@/api/uniforms/products';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Section } from '@/components/basics/SectionTitle';
import { ChipSelect } from '@/components/fields/ChipSelect';
import { useSending } from '@/components/forms/useSending';
import { ListRow } from '@/components/lists/ListRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { Dialog } from '@/components/overlays/Dialog';
import { ErrorState } from '@/components/states/ErrorState';
import { LoadingState } from '@/components/states/LoadingState';
import { useLoadedOverScreens } from '@/contexts/data/useLoaded';

import { noteInHistory } from './ItemActions';

export interface ItemEdit {
  item: UniformOrderItem;
  mode: 'size' | 'swap';
}

interface EditItemDialogProps {
  order: UniformOrder;
  edit: ItemEdit;
  onClose: () => void;
}

/** Gives a line another size, or puts another product in its place. Its price and status stay. */
export function EditItemDialog({ order, edit: { item, mode }, onClose }: EditItemDialogProps) {
  const { isSending, run } = useSending();
  const name = resolveItemName(item);

  function setSize(size: string) {
    if (size === item.size) return onClose();
    void run(
      async () => {
        await updateAdminOrderItem(item.id, { size });
        await noteInHistory(order, `${name} size changed from ${item.size || 'N/A'} to ${size}.`);
      },
      { failureTitle: 'Error', failureMessage: 'Failed to update size.', then: onClose },
    );
  }

  function swapFor(product: Product) {
    void run(
      async () => {
        await updateAdminOrderItem(item.id, { item: product.id, product_id: product.id });
        await noteInHistory(order, `Swapped ${name} for ${product.name || 'Unknown'}.`);
      },
      { failureTitle: 'Error', failureMessage: 'Failed to swap item.', then: onClose },
    );
  }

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
  const { data, failed, refresh, isRefreshing } = useLoadedOverScreens(allProducts);
  if (failed) return <ErrorState onRetry={refresh} retrying={isRefreshing} />;
  if (!data) return <LoadingState />;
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
