import { useEffect, useState, type ReactElement } from 'react';
import { ScrollView } from 'react-native';

import { storeProducts, type StoreProduct } from '@/api/uniforms/products';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Chip } from '@/components/basics/Chip';
import { Section } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { Stepper } from '@/components/fields/Stepper';
import { Columns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { NotLoaded } from '@/components/states/NotLoaded';
import { Notice } from '@/components/states/Notice';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useCart } from '@/contexts/uniforms/CartProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { formatPrice } from '@/api/uniforms/amounts';

import type { UniformRoutes } from '../routes';
import { BagButton } from './BagButton';
import { ProductImage } from './ProductImage';

const ADDED_MS = 1_500;

export function ProductDetailScreen({ route, navigation }: ScreenProps<UniformRoutes, 'ProductDetail'>) {
  const { productId } = route.params;
  const loaded = useLoaded(storeProducts);
  const { data: products, oldSince } = loaded;
  const product = products?.find(({ id }) => id === productId);
  const header = <ScreenHeader onBack={navigation.goBack} actions={<BagButton />} />;
  if (product) return <Product key={productId} {...{ product, header, oldSince }} />;
  return (
    <Screen header={header}>
      {products ? (
        <Notice icon="shirt-outline" color="destructive" title="Product not found." />
      ) : (
        <NotLoaded {...loaded} />
      )}
    </Screen>
  );
}

interface ProductProps {
  product: StoreProduct;
  header: ReactElement;
  oldSince: Date | null;
}

function Product({ product, header, oldSince }: ProductProps) {
  const { addItem } = useCart();
  const [chosenSize, setSize] = useState<string | null>(null);
  const [chosenColor, setColor] = useState<string | null>(null);
  const [qty, setQty] = useState(1);
  const [isAdded, showAdded] = useShownFor(ADDED_MS);

  const { name, price, description, itemNumber, hasSizes, availableSizes, availableColors } = product;
  const hasColors = availableColors.length > 0;
  // A size or color that is no longer in the catalog doesn't count as chosen.
  const size = hasSizes ? oneOf(availableSizes, chosenSize) : null;
  const color = oneOf(availableColors, chosenColor);

  function add() {
    for (let piece = 0; piece < qty; piece++) addItem(product, size, color);
    showAdded();
  }

  return (
    <Screen
      header={header}
      oldSince={oldSince}
      maxWidth={FRAME_WIDTHS.wide}
      footer={
        <Button
          icon={isAdded ? 'checkmark' : 'bag-add-outline'}
          label={isAdded ? 'Added!' : 'Add to Cart'}
          missing={(hasSizes && !size && 'Choose a size.') || (hasColors && !color && 'Choose a color.')}
          onPress={add}
        />
      }
    >
      <Columns most={2}>
        <ProductImage uri={product.image} isFramed />
        <Column gap="md">
          <Column gap="xs">
            {itemNumber && (
              <Text size="label" color="textQuiet">
                {`#${itemNumber}`}
              </Text>
            )}
            <Text size="headline" weight="bold" heading={1}>
              {name}
            </Text>
            <Text size="title" weight="semiBold" color="primary">
              {formatPrice(price)}
            </Text>
          </Column>
          {description && <Text color="textSecondary">{description}</Text>}
          {hasSizes && (
            <Section title="Size">
              <SizeSelector sizes={availableSizes} selected={size} onSelect={setSize} />
            </Section>
          )}
          {hasColors && (
            <Section title="Color">
              <ColorSelector colors={availableColors} selected={color} onSelect={setColor} />
            </Section>
          )}
          <Stepper label="QTY" display={String(qty)} value={qty} min={1} max={Infinity} onChange={setQty} />
        </Column>
      </Columns>
    </Screen>
  );
}

const oneOf = (values: readonly string[], value: string | null) =>
  value !== null && values.includes(value) ? value : null;

/** True for some time after each call of the returned function. */
function useShownFor(milliseconds: number): [boolean, () => void] {
  const [shownAt, setShownAt] = useState<number | null>(null);
  useEffect(() => {
    if (shownAt === null) return;
    const timer = setTimeout(() => setShownAt(null), milliseconds);
    return () => clearTimeout(timer);
  }, [shownAt, milliseconds]);
  return [shownAt !== null, () => setShownAt(Date.now())];
}

interface SelectorProps {
  selected: string | null;
  onSelect: (value: string) => void;
}

const SizeSelector = ({ sizes, ...choice }: SelectorProps & { sizes: readonly string[] }) => (
  <Pills label="Size" values={sizes} {...choice} />
);

const ColorSelector = ({ colors, ...choice }: SelectorProps & { colors: readonly string[] }) => (
  <Pills label="Color" values={colors} {...choice} />
);

function Pills({
  label,
  values,
  selected,
  onSelect,
}: SelectorProps & { label: string; values: readonly string[] }) {
  return (
    <ScrollView horizontal showsHorizontalScrollIndicator={false}>
      <Row gap="sm" role="radiogroup" aria-label={label}>
        {values.map((value) => (
          <Chip key={value} label={value} selected={value === selected} onPress={() => onSelect(value)} />
        ))}
      </Row>
    </ScrollView>
  );
}
