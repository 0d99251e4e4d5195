import { useNavigation } from '@react-navigation/native';

import {
  allProducts,
  createProduct,
  updateProduct,
  uploadProductImage,
  type Product,
} from '@/api/uniforms/products';
import { Button } from '@/components/basics/Button';
import { useForm, type Form } from '@/components/forms/useForm';
import { useSending } from '@/components/forms/useSending';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { NoRecord } from '@/components/screen/NoRecord';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { useLoaded } from '@/contexts/data/useLoaded';
import { writtenAnew } from '@/lib/changedFields';
import { ifStillHere } from '@/lib/navigation/ifStillHere';
import type { ScreenProps } from '@/lib/navigation/routes';
import { showAlert } from '@/services/alert';
import { askFirst } from '@/services/ask';
import { loadNow } from '@/services/data/reads';

import { forUniformManagers } from '../access';
import type { UniformRoutes } from '../routes';
import { entryOf, faultIn, fieldsOf, MADE_OF, NEW_PRODUCT, type ProductEntry } from './productForm';
import { ProductFieldsForm } from './ProductFieldsForm';

export const ProductEditScreen = forUniformManagers(function ProductEdit({
  route,
  navigation,
}: ScreenProps<UniformRoutes, 'ProductEdit'>) {
  const productId = route.params?.productId;
  return productId ? (
    <StoredProduct productId={productId} onBack={navigation.goBack} />
  ) : (
    <ProductEditor product={null} onBack={navigation.goBack} />
  );
});

/** Opens the form only once the product is loaded, since the form would otherwise overwrite it. */
function StoredProduct({ productId, onBack }: { productId: string; onBack: () => void }) {
  const loaded = useLoaded(allProducts);
  const { data } = loaded;
  const product = data?.find(({ id }) => id === productId);
  if (product) return <ProductEditor product={product} onBack={onBack} />;
  return (
    <NoRecord
      title="Edit Product"
      icon="shirt-outline"
      missing="Product not found."
      loaded={{ ...loaded, failedTitle: 'Failed to load product' }}
    />
  );
}

interface ProductEditorProps {
  /** Null for a new product. */
  product: Product | null;
  onBack: () => void;
}

function ProductEditor({ product, onBack }: ProductEditorProps) {
  const form: Form<ProductEntry> = useForm<ProductEntry>(
    product ? entryOf(product) : NEW_PRODUCT,
    async (changes, entry, newId) => {
      const fault = faultIn(entry);
      if (fault) {
        showAlert(...fault);
        return false;
      }
      const id = product?.id ?? newId;
      const { photo } = entry;
      const image =
        photo && typeof photo === 'object' ? await uploadProductImage(photo, id, photo.id) : photo;
      const fields = fieldsOf(entry, image);
      if (product) await updateProduct(id, writtenAnew(fields, MADE_OF, changes));
      else await createProduct(id, fields);
      return undefined;
    },
    {
      readAgain: product
        ? async () => {
            const now = (await loadNow(allProducts)).find(({ id }) => id === product.id);
            return now && entryOf(now);
          }
        : undefined,
      draftKey: product ? `product ${product.id}` : 'new product',
      isNew: !product,
      failureTitle: 'Save failed',
      failureMessage: 'Please try again.',
      then: onBack,
    },
  );
  return (
    <Screen
      maxWidth={FRAME_WIDTHS.wide}
      header={
        <ScreenHeader
          title={product ? 'Edit Product' : 'New Product'}
          onClose={onBack}
          rightLabel="Save"
          rightDisabled={!form.canSave}
          rightBusy={form.isSaving}
          onRightPress={() => void form.save()}
        />
      }
    >
      <ProductFieldsForm form={form} />
      {product?.status === 'Active' && (
        <Deactivate product={product} disabled={form.isSaving} onDone={onBack} />
      )}
    </Screen>
  );
}

interface DeactivateProps {
  product: Product;
  disabled: boolean;
  onDone: () => void;
}

/** Deactivates the product without saving the form. The user is asked about unsaved changes when they leave. */
function Deactivate({ product, disabled, onDone }: DeactivateProps) {
  const navigation = useNavigation();
  const { isSending, run } = useSending();
  const deactivate = () =>
    void run(() => updateProduct(product.id, { status: 'Inactive' }), {
      failureTitle: 'Error',
      failureMessage: 'Failed to deactivate',
      then: ifStillHere(navigation, onDone),
    });
  return (
    <Button
      kind="destructive"
      label="Deactivate Product"
      disabled={disabled}
      busy={isSending}
      onPress={() =>
        askFirst(
          'Deactivate Product',
          'This will set the product to Inactive and remove it from the storefront. You can reactivate it later.',
          { yes: 'Deactivate', isDestructive: true, then: deactivate },
        )
      }
    />
  );
}
