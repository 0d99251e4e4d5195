import { allProducts, type Product } from '@/api/uniforms/products';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { TouchableCard } from '@/components/basics/TouchableCard';
import { LoadedList } from '@/components/lists/LoadedList';
import { RemoteImage } from '@/components/pictures/RemoteImage';
import { useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';
import { radii } from '@/theme/tokens';

import { forUniformManagers } from '../access';
import type { UniformRoutes } from '../routes';

type Props = ScreenProps<UniformRoutes, 'ProductCatalogAdmin'>;

export const ProductCatalogAdminScreen = forUniformManagers(Catalog);

/** All products, also those that the store doesn't sell. */
function Catalog({ navigation }: Props) {
  const products = useLoaded(allProducts);
  const columns = useColumns({ most: 2 });
  return (
    <Screen
      scroll={false}
      maxWidth={FRAME_WIDTHS.wide}
      header={
        <ScreenHeader
          title="Catalog"
          onBack={navigation.goBack}
          rightIcon="add"
          rightLabel="New Product"
          onRightPress={() => navigation.navigate('ProductEdit')}
        />
      }
    >
      <LoadedList
        {...products}
        isDense
        columns={columns}
        maxWidth={FRAME_WIDTHS.wide}
        keyOf={({ id }) => id}
        failedTitle="Failed to load products"
        empty={<EmptyState icon="shirt-outline" title="No products in catalog yet." />}
        renderItem={(product) => (
          <ProductRow
            product={product}
            onPress={() => navigation.navigate('ProductEdit', { productId: product.id })}
          />
        )}
      />
    </Screen>
  );
}

const THUMBNAIL = { width: 56, height: 56, borderRadius: radii.sm } as const;

function ProductRow({ product, onPress }: { product: Product; onPress: () => void }) {
  const { name, image, isPurchasable, status } = product;
  return (
    <TouchableCard onPress={onPress}>
      <Row gap="md">
        {image ? (
          <RemoteImage uri={image} style={THUMBNAIL} />
        ) : (
          <Column center background="card" style={THUMBNAIL}>
            <Icon name="shirt-outline" size={28} color="iconSecondary" />
          </Column>
        )}
        <Column fill gap={6}>
          <Text weight="semiBold" numberOfLines={2}>
            {name}
          </Text>
          <Row wrap gap="sm">
            <Badge
              label={isPurchasable ? 'Store' : 'Internal'}
              tone={isPurchasable ? 'primary' : 'neutral'}
            />
            <Badge label={status} tone={status === 'Active' ? 'orderFulfilled' : 'neutral'} />
          </Row>
        </Column>
        <Icon name="chevron-forward" color="textQuiet" />
      </Row>
    </TouchableCard>
  );
}
