import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { changed } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import { fetchOwnProfileId } from '../ownProfile';

import { placesOfEvents } from './places';

/** A time at which the provider can't work. */
export interface AvailabilityBlock {
  id: string;
  startsAt: string;
  endsAt: string;
  /** Made by hand, or by the answer "not available" to an open shift. */
  source: 'manual' | 'shift_response';
  /** The row id of the shift that was answered. */
  shiftId: string | null;
  reason: string | null;
  createdAt: string;
  /** The event of the shift that was answered. */
  eventName: string | null;
}

/** The earliest first. Blocks that are over are left out unless asked for. */
export async function fetchAvailabilityBlocks({ includePast = false } = {}): Promise<AvailabilityBlock[]> {
  const client = getDataClient();
  let query = client
    .from('availability_blocks')
    .select('id, starts_at, ends_at, source, shift_id, reason, created_at')
    .eq('user_id', await resolveUsersId())
    .order('starts_at');
  if (!includePast) query = query.gt('ends_at', new Date().toISOString());
  const { data: blocks } = await query.throwOnError();

  const shiftIds = [...new Set(blocks.flatMap(({ shift_id }) => shift_id ?? []))];
  const { data: shifts } =
    shiftIds.length > 0
      ? await client.from('shifts').select('id, event').in('id', shiftIds).throwOnError()
      : { data: [] };
  const placeOf = await placesOfEvents(shifts.map(({ event }) => event));

  return blocks.map((block) => ({
    id: block.id,
    startsAt: block.starts_at,
    endsAt: block.ends_at,
    source: block.source as AvailabilityBlock['source'],
    shiftId: block.shift_id,
    reason: block.reason,
    createdAt: block.created_at,
    eventName: placeOf(shifts.find(({ id }) => id === block.shift_id)?.event).eventName,
  }));
}

export async function createAvailabilityBlock({
  startsAt,
  endsAt,
  reason,
}: {
  startsAt: string;
  endsAt: string;
  reason?: string;
}): Promise<void> {
  await getDataClient()
    .from('availability_blocks')
    .insert({
      user_id: await resolveUsersId(),
      starts_at: startsAt,
      ends_at: endsAt,
      source: 'manual',
      reason: reason ?? null,
    })
    .throwOnError();
  changed('marketplace');
}

/** Also removes the answers that made the block, which opens their shifts again. False if there was no block. */
export async function removeAvailabilityBlock(blockId: string): Promise<boolean> {
  const wasThere = await sendAgainIfLost(async (isAgain) => {
    const block = { p_block_id: blockId };
    const { data } = await getDataClient().rpc('clear_availability_block', block).throwOnError();
    return data === true || isAgain;
  });
  changed('marketplace');
  return wasThere;
}

const resolveUsersId = () => fetchOwnProfileId('Not authenticated');
