/*
 * Translates a product between the form in which the catalog stores it and the text and switches
 * that a manager edits. `entryOf` fills the form from a stored product, `faultIn` checks the
 * entry, and `fieldsOf` turns it back into stored fields. Stored amounts are whole cents and
 * entered ones are dollar text, so both directions convert. `faultIn` has to pass before
 * `fieldsOf` is used, because the conversion to cents reads unreadable text as 0.
 */
import type { Product, ProductFields } from '@/api/uniforms/products';
import { readDecimal } from '@/lib/text/decimals';
import type { DraftPicture } from '@/services/pictures/draftPictures';

/** What a manager enters for a product. */
export interface ProductEntry {
  title: string;
  itemNumber: string;
  description: string;
  /** In dollars, like the cost. */
  price: string;
  cost: string;
  /** The picture's address, or a new picture from the phone, which is uploaded when the product is saved. */
  photo: string | DraftPicture | null;
  hasSizes: boolean;
  /**
   * May still hold sizes while `hasSizes` is false; `fieldsOf` leaves them out then.
   */
  sizes: string[];
  colors: string[];
  isSold: boolean;
  /**
   * Blank means that the stock isn't tracked and is stored as null, which differs from "0".
   */
  inventory: string;
  isActive: boolean;
}

export const NEW_PRODUCT: ProductEntry = {
  title: '',
  itemNumber: '',
  description: '',
  price: '',
  cost: '',
  photo: null,
  hasSizes: false,
  sizes: [],
  colors: [],
  isSold: false,
  inventory: '',
  isActive: true,
};

/**
 * 1250 becomes "12.50". Null and 0 both become blank, so an item stored with price 0 opens with an
 * empty price field.
 */
const inDollars = (cents: number | null) => (cents ? (cents / 100).toFixed(2) : '');

export const entryOf = (product: Product): ProductEntry => ({
  title: product.name,
  itemNumber: product.itemNumber ?? '',
  description: product.description ?? '',
  price: inDollars(product.price),
  cost: inDollars(product.cost),
  photo: product.image,
  hasSizes: product.hasSizes,
  sizes: product.availableSizes,
  colors: product.availableColors,
  isSold: product.isPurchasable,
  inventory: product.inventoryQty === null ? '' : String(product.inventoryQty),
  isActive: product.status === 'Active',
});

/**
 * The highest price or cost accepted, itself included.
 */
const MAX_DOLLARS = 100_000;

/** What must be corrected before the product can be saved, as the title and message of an alert. */
export function faultIn(entry: ProductEntry): readonly [title: string, message?: string] | null {
  if (!entry.title.trim()) return ['Name required'];
  if (entry.isSold && !entry.price.trim()) return ['Price required for store items'];
  // The price of an item that isn't sold is replaced by blank text, because `fieldsOf` stores 0
  // for it anyway. Leftover text in that field therefore can't block saving.
  for (const [name, text] of [
    ['price', entry.isSold ? entry.price : ''],
    ['cost', entry.cost],
  ] as const) {
    // Blank counts as 0 and passes, whereas null means that the text couldn't be read as a number.
    const dollars = text.trim() ? readDecimal(text) : 0;
    if (dollars === null || dollars > MAX_DOLLARS) return [`Check the ${name}`, `"${text}" isn't valid.`];
  }
  // Allows an optional minus sign and one to six digits, thus -999999 to 999999. "1,200" and "2.5"
  // are refused.
  if (entry.inventory.trim() && !/^-?\d{1,6}$/.test(entry.inventory.trim())) {
    return ['Check the inventory', 'Enter a whole number without commas.'];
  }
  return null;
}

/**
 * Rounding is needed because of binary fractions: 19.99 * 100 gives 1998.9999999999998, which must
 * become 1999.
 */
const inCents = (dollars: string) => Math.round((readDecimal(dollars) ?? 0) * 100);

/** The product as the catalog stores it. `image` is the address of its uploaded picture. */
export const fieldsOf = (entry: ProductEntry, image: string | null): ProductFields => ({
  name: entry.title.trim(),
  itemNumber: entry.itemNumber.trim() || null,
  description: entry.description.trim() || null,
  price: entry.isSold ? inCents(entry.price) : 0,
  cost: entry.cost.trim() ? inCents(entry.cost) : null,
  image,
  hasSizes: entry.hasSizes,
  availableSizes: entry.hasSizes ? entry.sizes : [],
  availableColors: entry.colors,
  isPurchasable: entry.isSold,
  inventoryQty: entry.inventory.trim() ? Number(entry.inventory) : null,
  status: entry.isActive ? 'Active' : 'Inactive',
});

/**
 * Names, for each stored field, the entry fields from which `fieldsOf` computes it. Price and
 * sizes have two sources, since their switches can blank them: turning `isSold` off changes the
 * stored price even if its text is untouched. Keep this in step with `fieldsOf`; the `Record` type
 * demands a line for each stored field but can't check the sources.
 */
export const MADE_OF: Record<keyof ProductFields, (keyof ProductEntry)[]> = {
  name: ['title'],
  itemNumber: ['itemNumber'],
  description: ['description'],
  price: ['price', 'isSold'],
  cost: ['cost'],
  image: ['photo'],
  hasSizes: ['hasSizes'],
  availableSizes: ['sizes', 'hasSizes'],
  availableColors: ['colors'],
  isPurchasable: ['isSold'],
  inventoryQty: ['inventory'],
  status: ['isActive'],
};
