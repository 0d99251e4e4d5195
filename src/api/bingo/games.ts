import type { Database } from '@sentrova/api';

import type { LegacyUserId } from '@/lib/ids';
import { liveStore } from '@/services/data/liveStore';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { changed, type Read } from '@/services/data/reads';
import { getDataClient, invokeEdgeFunction } from '@/services/supabaseData';

import { ITEM_COUNT } from './rules';

type Tables = Database['public']['Tables'];

export type BingoGameRecord = Tables['bingo_games']['Row'];
export type BingoCompletion = Tables['bingo_completions']['Row'];

const ALREADY_THERE = '23505';

const games = () => getDataClient().from('bingo_games');

/** Whether an event has or had a card that the user may see. */
export const hasBingo = (eventId: string): Read<boolean> => ({
  name: ['bingo', 'of event', eventId, 'any'],
  async load() {
    const { count } = await games()
      .select('id', { count: 'exact', head: true })
      .eq('event_id', eventId)
      .throwOnError();
    return (count ?? 0) > 0;
  },
  follows: [{ table: 'bingo_games', filter: `event_id=eq.${eventId}` }],
});

/** The event's card that is being written or played. Null if the user sees none. */
export const activeGame = (eventId: string): Read<BingoGameRecord | null> => ({
  name: ['bingo', 'of event', eventId, 'active'],
  load: () => fetchActiveGame(eventId),
  follows: [{ table: 'bingo_games', filter: `event_id=eq.${eventId}` }],
});

export async function fetchActiveGame(eventId: string): Promise<BingoGameRecord | null> {
  const { data } = await games()
    .select('*')
    .eq('event_id', eventId)
    .in('status', ['draft', 'published'])
    .maybeSingle()
    .throwOnError();
  return data;
}

export interface BingoCard {
  /** Null once it was thrown away. */
  game: BingoGameRecord | null;
  /** The marks on the card, the oldest first. */
  completions: BingoCompletion[];
}

/** A card with its marks, which come one by one. It stays when the game has ended. */
export const bingoCard = (gameId: string) =>
  liveStore<BingoCard>({
    name: ['bingo', 'card', gameId],
    async load() {
      const [{ data: game }, completions] = await Promise.all([
        games().select('*').eq('id', gameId).maybeSingle().throwOnError(),
        fetchCompletions(gameId),
      ]);
      return { game, completions };
    },
    feeds: [
      { table: 'bingo_completions', event: 'INSERT', filter: `game_id=eq.${gameId}` },
      { table: 'bingo_games', event: 'UPDATE', filter: `id=eq.${gameId}` },
    ],
    merge(card, { table, row }) {
      if (!row) return null;
      return table === 'bingo_games'
        ? { ...card, game: row as unknown as BingoGameRecord }
        : withMark(card, row as unknown as BingoCompletion);
    },
  });

/**
 * Adds a mark to the card unless it is there already: the user's own marks come as the answer and by the live connection.
 */
function withMark(card: BingoCard, mark: BingoCompletion): BingoCard {
  const isThere = card.completions.some(
    (other) => other.cell_index === mark.cell_index && other.facility_bubble_id === mark.facility_bubble_id,
  );
  return isThere ? card : { ...card, completions: [...card.completions, mark] };
}

export async function fetchCompletions(gameId: string): Promise<BingoCompletion[]> {
  const { data } = await getDataClient()
    .from('bingo_completions')
    .select('*')
    .eq('game_id', gameId)
    .order('completed_at')
    .throwOnError();
  return data;
}

interface Creator {
  id: LegacyUserId;
  name: string;
}

/** Creates a card, or gives the event's open one: a colleague may have begun it, and an event has only one. */
export async function createDraftGame(eventId: string, creator: Creator): Promise<BingoGameRecord> {
  const card = {
    event_id: eventId,
    status: 'draft',
    items: Array<string>(ITEM_COUNT).fill(''),
    created_by: creator.id,
    created_by_name: creator.name,
  };
  const game = await sendAgainIfLost(async () => {
    const { data, error } = await games().insert(card).select().single();
    const game = error?.code === ALREADY_THERE ? await fetchActiveGame(eventId) : data;
    if (!game) throw error ?? new Error('This card no longer exists.');
    return game;
  });
  changed('bingo', 'of event', eventId);
  return game;
}

/** Fails if a colleague has published the card or thrown it away. */
export async function updateGameItems(gameId: string, items: string[]): Promise<void> {
  const { data } = await games()
    .update({ items })
    .eq('id', gameId)
    .eq('status', 'draft')
    .select('id')
    .throwOnError();
  changed('bingo');
  if (data.length === 0) throw new Error('This card has since been published or deleted.');
}

export async function publishGame(gameId: string): Promise<void> {
  await sendAgainIfLost(() =>
    games().update({ status: 'published' }).eq('id', gameId).eq('status', 'draft').throwOnError(),
  );
  changed('bingo');
}

/** Whether this ended the game; somebody else may have been first. */
export async function completeGame(gameId: string, facilityId: string, name: string): Promise<boolean> {
  const { data } = await games()
    .update({
      status: 'completed',
      winner_facility: facilityId,
      winner_name: name,
      completed_at: new Date().toISOString(),
    })
    .eq('id', gameId)
    .eq('status', 'published')
    .select()
    .maybeSingle()
    .throwOnError();
  return data !== null;
}

export async function deleteGame(gameId: string): Promise<void> {
  await sendAgainIfLost(() => games().delete().eq('id', gameId).throwOnError());
  changed('bingo');
}

interface Player extends Creator {
  facilityId: string;
  facilityName: string;
}

/** A cell that a colleague from the same tent has marked already counts as marked. */
export const markCell = (gameId: string, cell: number, player: Player): Promise<void> =>
  sendAgainIfLost(() => mark(gameId, cell, player));

async function mark(gameId: string, cell: number, player: Player): Promise<void> {
  const { data, error } = await getDataClient()
    .from('bingo_completions')
    .insert({
      game_id: gameId,
      cell_index: cell,
      facility_bubble_id: player.facilityId,
      facility_name: player.facilityName,
      completed_by: player.id,
      completed_by_name: player.name,
    })
    .select()
    .single();
  if (data) bingoCard(gameId).change((card) => withMark(card, data));
  else if (error.code === ALREADY_THERE) changed('bingo', 'card', gameId);
  else throw error;
}

/** Suggests another item for the card. Empty when there is no idea left. */
export async function generateBingoItem(existingItems: string[], eventName: string): Promise<string> {
  const { data, error } = await invokeEdgeFunction<{ item?: string }>('chart-ai-assist', {
    body: { action: 'generate_bingo_item', payload: { existingItems, eventName } },
  });
  if (error) throw error;
  return data?.item ?? '';
}
