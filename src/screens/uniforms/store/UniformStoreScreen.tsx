import { storeProducts, type StoreProduct } from '@/api/uniforms/products';
import { Column, Row } from '@/components/basics/Box';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { TouchableCard } from '@/components/basics/TouchableCard';
import { useIsTextLarge } from '@/components/basics/useTextRoom';
import { LoadedList } from '@/components/lists/LoadedList';
import { useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { guardedFor } from '@/components/states/Guarded';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';
import { buysUniforms } from '@/api/divisions';
import { formatPrice } from '@/api/uniforms/amounts';

import type { UniformRoutes } from '../routes';
import { BagButton } from './BagButton';
import { ProductImage } from './ProductImage';

/** Two products of this width fit beside each other on the narrowest phone. */
const TILE_WIDTH = 130;

export const UniformStoreScreen = guardedFor({ feature: 'Uniform Store', test: buysUniforms })(Store);

function Store({ navigation }: ScreenProps<UniformRoutes, 'UniformStore'>) {
  const products = useLoaded(storeProducts);
  const columns = useColumns({ least: TILE_WIDTH, most: 4 });
  return (
    <Screen
      scroll={false}
      maxWidth={FRAME_WIDTHS.wide}
      header={
        <ScreenHeader
          title="Uniform Store"
          onBack={navigation.goBack}
          actions={
            <Row gap="sm">
              <MyOrdersLink onPress={() => navigation.navigate('UniformOrderHistory')} />
              <BagButton />
            </Row>
          }
        />
      }
    >
      <LoadedList
        {...products}
        keyOf={({ id }) => id}
        columns={columns}
        linesAtOnce={4}
        maxWidth={FRAME_WIDTHS.wide}
        renderItem={(product) => (
          <ProductCard
            product={product}
            onPress={() => navigation.navigate('ProductDetail', { productId: product.id })}
          />
        )}
        empty={<EmptyState icon="shirt-outline" title="No items available right now." />}
      />
    </Screen>
  );
}

/** If the text is large, only an icon shows, since the words would leave no room for the title. */
function MyOrdersLink({ onPress }: { onPress: () => void }) {
  const label = 'My Orders';
  if (useIsTextLarge()) return <IconButton icon="receipt-outline" label={label} onPress={onPress} />;
  return <TextButton label={label} onPress={onPress} />;
}

interface ProductCardProps {
  product: StoreProduct;
  onPress: () => void;
}

function ProductCard({ product, onPress }: ProductCardProps) {
  return (
    <TouchableCard
      onPress={onPress}
      style={{ flexGrow: 1, padding: 0, overflow: 'hidden', justifyContent: 'flex-start' }}
    >
      <ProductImage uri={product.image} />
      <Column gap="xs" pad="sm">
        <Text weight="medium" numberOfLines={2}>
          {product.name}
        </Text>
        <Text weight="semiBold" color="primary">
          {formatPrice(product.price)}
        </Text>
      </Column>
    </TouchableCard>
  );
}
