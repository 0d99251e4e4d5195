import type { Database } from '@sentrova/api';

import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

type Row = Database['public']['Views']['products']['Row'];

export const ALL_SIZES = ['XS', 'S', 'M', 'L', 'XL', '2XL', '3XL'] as const;

/** What the store shows of a product. */
export interface StoreProduct {
  id: string;
  name: string;
  description: string | null;
  /** In cents. */
  price: number;
  /** Its address. */
  image: string | null;
  itemNumber: string | null;
  hasSizes: boolean;
  availableSizes: string[];
  availableColors: string[];
  status: string;
}

/** What can be bought now, by name. */
export const storeProducts: Read<StoreProduct[]> = {
  name: ['uniform-products', 'store'],
  load: fetchStoreProducts,
  isKept: true,
};

export async function fetchStoreProducts(): Promise<StoreProduct[]> {
  const { data } = await getDataClient()
    .from('products')
    .select(
      'id, name, description, price, image, item_number, has_size, available_sizes, available_colors, status',
    )
    .eq('is_purchasable', true)
    .eq('status', 'Active')
    .order('name')
    .throwOnError();
  return data.map((row) => {
    const product = mapProduct(row);
    const { availableSizes } = product;
    return { ...product, availableSizes: availableSizes.length > 0 ? availableSizes : [...ALL_SIZES] };
  });
}

type StoreRow = Pick<
  Row,
  | 'id'
  | 'name'
  | 'description'
  | 'price'
  | 'image'
  | 'item_number'
  | 'has_size'
  | 'available_sizes'
  | 'available_colors'
  | 'status'
>;

function mapProduct(row: StoreRow): StoreProduct {
  return {
    id: row.id!,
    name: row.name ?? '',
    description: row.description,
    price: row.price ?? 0,
    image: row.image,
    itemNumber: row.item_number,
    hasSizes: row.has_size ?? false,
    availableSizes: row.available_sizes ?? [],
    availableColors: row.available_colors ?? [],
    status: row.status ?? 'Active',
  };
}
