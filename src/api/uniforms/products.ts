import type { Database } from '@sentrova/api';

import { pictureAddress } from '@/lib/pictureAddress';
import { SUPABASE_URL } from '@/services/config';
import { sendAgainIfLost, throwUnlessKnown } from '@/services/unsent/lostAnswer';
import { changed, type Read } from '@/services/data/reads';
import type { LocalMedia } from '@/services/pictures/media';
import { preparePicture } from '@/services/pictures/preparePicture';
import { uploadFile } from '@/services/pictures/uploadFile';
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
  /** The picture's address. */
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
    // Pictures of the demo firm lie on the back end that the app uses.
    image: row.image?.startsWith('/storage/')
      ? SUPABASE_URL + row.image
      : (pictureAddress(row.image) ?? null),
    itemNumber: row.item_number,
    hasSizes: row.has_size ?? false,
    availableSizes: row.available_sizes ?? [],
    availableColors: row.available_colors ?? [],
    status: row.status ?? 'Active',
  };
}

/** A product as those who keep the catalogue see it. */
export interface Product extends StoreProduct {
  bubbleId: string | null;
  /** What the firm pays, in cents. */
  cost: number | null;
  /** Offered in the store, while it is active. */
  isPurchasable: boolean;
  inventoryQty: number | null;
}

/** The whole catalogue, by name. */
export const allProducts: Read<Product[]> = { name: ['uniform-products', 'all'], load: fetchAllProducts };

export async function fetchAllProducts(): Promise<Product[]> {
  const { data } = await getDataClient().from('products').select('*').order('name').throwOnError();
  return data.map((row) => ({
    ...mapProduct(row),
    bubbleId: row.bubble_id,
    cost: row.cost,
    isPurchasable: row.is_purchasable ?? false,
    inventoryQty: row.inventory_qty,
  }));
}

export type ProductFields = Omit<Product, 'id' | 'bubbleId'>;

const COLUMNS = {
  name: 'name',
  description: 'description',
  price: 'price',
  cost: 'cost',
  image: 'image',
  itemNumber: 'item_number',
  hasSizes: 'has_size',
  availableSizes: 'available_sizes',
  availableColors: 'available_colors',
  isPurchasable: 'is_purchasable',
  inventoryQty: 'inventory_qty',
  status: 'status',
} as const satisfies Record<keyof ProductFields, keyof Row>;

function toColumns(fields: Partial<ProductFields>): Partial<Row> {
  return Object.fromEntries(
    Object.entries(fields).map(([name, value]) => [COLUMNS[name as keyof ProductFields], value]),
  );
}

/** If there is a product with this id already, it stays as it is. */
export async function createProduct(id: string, fields: ProductFields): Promise<void> {
  const row = { id, bubble_id: `product_${id}`, ...toColumns(fields) };
  const { error } = await getDataClient().from('products').insert(written(row));
  throwUnlessKnown(error);
  changed('uniform-products');
}

/** Changes only the given fields. */
export async function updateProduct(id: string, changes: Partial<ProductFields>): Promise<void> {
  await sendAgainIfLost(() =>
    getDataClient()
      .from('products')
      .update(written(toColumns(changes)))
      .eq('id', id)
      .select('id')
      .single()
      .throwOnError(),
  );
  changed('uniform-products');
}

/** The catalogue is a view: the client's types don't know that it can be written. */
const written = (row: Partial<Row>) => row as never;

const BUCKET = 'product-images';

/** Returns the picture's public address. */
export async function uploadProductImage(
  picture: LocalMedia,
  productId: string,
  pictureId: string,
): Promise<string> {
  const { uri, mimeType } = await preparePicture(picture);
  const path = `${productId}/${pictureId}.${mimeType === 'image/png' ? 'png' : 'jpg'}`;
  await uploadFile({ bucket: BUCKET, path, uri, mimeType, cacheSeconds: 604_800 });
  return getDataClient().storage.from(BUCKET).getPublicUrl(path).data.publicUrl;
}
