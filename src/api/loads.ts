import type { QueryData } from '@supabase/supabase-js';

import type { AccountId } from '@/lib/ids';
import { changed, type Read } from '@/services/data/reads';
import { signedLink } from '@/services/pictures/signedLinks';
import { getDataClient } from '@/services/supabaseData';

import { travelFeeds } from './travel/feeds';

const PLACE = 'name, address_line1, city, state, zip';

const selectBols = () =>
  getDataClient()
    .from('fleet_bols')
    .select(
      `id, bol_number, direction, status, signed_at, pdf_storage_path, origin_freetext, destination_freetext,
      trip:fleet_trips!trip_id(trip_code, event_name),
      origin:fleet_bol_locations!origin_location_id(${PLACE}),
      destination:fleet_bol_locations!destination_location_id(${PLACE}),
      vehicle:fleet_vehicles!vehicle_id(name),
      items:fleet_bol_items(id, quantity, description, is_hazmat, hazmat_note, sort_order)`,
    );

type Row = QueryData<ReturnType<typeof selectBols>>[number];

export type CargoItem = Omit<Row['items'][number], 'sort_order'>;

/** The paper of a load, which its driver signs. */
export interface BillOfLading {
  id: string;
  bolNumber: string;
  /** "outbound", or else on the way back. */
  direction: string;
  /** "ready" or "signed". */
  status: string;
  eventName: string | null;
  tripCode: string;
  originText: string;
  destinationText: string;
  vehicleName: string | null;
  items: CargoItem[];
  signedAt: string | null;
  pdfStoragePath: string | null;
}

const TOPIC = 'loads';

/** Kept on the phone: drivers need their papers on the road too. */
export const myBols = (userId: AccountId): Read<BillOfLading[]> => ({
  name: [TOPIC, userId],
  load: getMyBols,
  follows: travelFeeds(userId),
  isKept: true,
});

/** The newest first. */
export async function getMyBols(): Promise<BillOfLading[]> {
  const { data } = await selectBols()
    .in('status', ['ready', 'signed'])
    .order('created_at', { ascending: false })
    .throwOnError();
  return data.map((row) => ({
    id: row.id,
    bolNumber: row.bol_number,
    direction: row.direction,
    status: row.status,
    eventName: row.trip?.event_name ?? null,
    tripCode: row.trip?.trip_code ?? '',
    originText: formatLocationRow(row.origin, row.origin_freetext),
    destinationText: formatLocationRow(row.destination, row.destination_freetext),
    vehicleName: row.vehicle?.name ?? null,
    items: row.items.sort((a, b) => a.sort_order - b.sort_order).map(({ sort_order: _, ...item }) => item),
    signedAt: row.signed_at,
    pdfStoragePath: row.pdf_storage_path,
  }));
}

function formatLocationRow(place: Row['origin'], text: string | null): string {
  if (!place) return text ?? '';
  const town = [place.city, place.state].filter(Boolean).join(', ');
  return [place.name, place.address_line1, [town, place.zip].filter(Boolean).join(' ')]
    .filter(Boolean)
    .join('\n')
    .trim();
}

/** A hash of the items (FNV-1a), which the server computes in the same way. */
export function markOfItems(items: readonly CargoItem[]): number {
  const lines = items.map(({ id, quantity, is_hazmat: isDangerous, description, hazmat_note: note }) =>
    [id, quantity, Number(isDangerous), description, ...(note === null ? [] : [note])].join(' '),
  );
  return new TextEncoder()
    .encode(lines.sort().join('\n'))
    .reduce((mark, byte) => Math.imul(mark ^ byte, 16777619) >>> 0, 2166136261);
}

/**
 * Signs a load. `mark` is the `markOfItems` of the list that the driver has read: if the list has changed since, this fails.
 * Returns false if another signature came first.
 */
export async function signBol(id: string, signature: string, mark: number): Promise<boolean> {
  try {
    const { data } = await getDataClient()
      .rpc('sign_my_bol', { p_bol_id: id, p_signature: signature })
      .setHeader('if-match', `"${mark}"`)
      .throwOnError();
    return data;
  } finally {
    // The signature may have arrived without an answer, or the load may have another driver by now.
    changed(TOPIC);
  }
}

export const getBolPdfSignedUrl = (path: string): Promise<string> => signedLink('trip-documents', path);
