/*
 * Decides what a visitor sees of an event's bingo game: the editor for a draft, an offer to create
 * a game, the card in play, a waiting notice or the loading state. `useGame` supplies the game
 * with its marks, and `useWinner` derives from them whom to celebrate in an overlay. Editing and
 * creating depend on `isOps`; to others a draft looks like no game at all.
 */
import { useCallback, useEffect, useRef, useState } from 'react';

import { activeGame, bingoCard, createDraftGame, type BingoGameRecord } from '@/api/bingo/games';
import { eventFacilities } from '@/api/facilities';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import { LoadingState } from '@/components/states/LoadingState';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useSending } from '@/components/forms/useSending';
import type { ScreenProps } from '@/lib/navigation/routes';
import { showAlert } from '@/services/alert';

import type { EventRoutes } from '../routes';
import { BingoAlertOverlay } from './BingoAlertOverlay';
import { BingoCardView } from './BingoCardView';
import { BingoSetupView } from './BingoSetupView';
import { useWinner } from './useWinner';

type Props = ScreenProps<EventRoutes, 'BingoGame'>;

/** The tents of an event play against each other; whoever runs the event writes the card. */
export function BingoGameScreen({ route, navigation }: Props) {
  const { eventId, eventName, facilityId, isOps } = route.params;
  const loaded = useGame(eventId);
  const { game, completions } = loaded;
  const facilities = useLoaded(eventFacilities(eventId)).data ?? [];
  const { winner, dismiss } = useWinner({ game, completions, facilities, isOps });
  // `null` means that there is no game, `undefined` that this isn't known yet. Only `null` may
  // lead to the offer of a new one, or a second game could be created while the first is still
  // loading.
  const isSetUp = isOps && (game === null || game?.status === 'draft');
  const keepUnsaved = useToldOfPublishing(game?.status);
  const header = <ScreenHeader title="Festival Bingo" subtitle={eventName} onBack={navigation.goBack} />;

  // The setup view brings its own `Screen` with a footer, so it returns before the common one. Its
  // key gives another draft a fresh form instead of the former draft's texts.
  if (isSetUp && game)
    return (
      <BingoSetupView
        key={game.id}
        game={game}
        eventName={eventName}
        header={header}
        onUnsaved={keepUnsaved}
      />
    );
  return (
    <>
      <Screen header={header}>
        {game === undefined ? (
          <NotLoaded {...loaded} placeholder={<LoadingState label="Loading bingo..." />} />
        ) : isSetUp ? (
          <NewGame eventId={eventId} />
        ) : game && game.status !== 'draft' ? (
          <BingoCardView {...route.params} game={game} completions={completions} facilities={facilities} />
        ) : (
          <EmptyState
            icon="hourglass-outline"
            title="No Active Bingo Game"
            message="An operations manager hasn't published a bingo game for this event yet."
          />
        )}
      </Screen>
      {winner && (
        <BingoAlertOverlay
          key={winner.id}
          winnerName={winner.name}
          isMyFacility={winner.id === facilityId}
          onDismiss={dismiss}
        />
      )}
    </>
  );
}

/** Tells users if colleagues publish the card without their changes. The returned function takes whether there are any. */
function useToldOfPublishing(status: string | undefined) {
  // A ref, because only the effect reads it: a change needs no render, and the last report is
  // still there once the status has changed and the setup view is gone.
  const isUnsaved = useRef(false);
  useEffect(() => {
    if (status === 'published' && isUnsaved.current) {
      showAlert('Card published', 'A colleague has published it without your last changes.');
    }
    isUnsaved.current = false;
  }, [status]);
  // Keeps its identity over all renders, because the setup view has it as an effect dependency.
  return useCallback((hasChanges: boolean) => void (isUnsaved.current = hasChanges), []);
}

/** The event's game, undefined while it isn't loaded. A game that ends meanwhile stays until another one begins. */
function useGame(eventId: string) {
  const { data: active, ...reading } = useLoaded(activeGame(eventId));
  const [gameId, setGameId] = useState<string | null>(null);
  // Remembering the id is what keeps an ended game on the screen: its card is still read by id
  // when `activeGame` no longer yields it. The comparison is needed, as setting state
  // unconditionally while rendering would never come to rest.
  if (active && active.id !== gameId) setGameId(active.id);
  const card = useLoaded(gameId ? bingoCard(gameId) : null);
  const game: BingoGameRecord | null | undefined = gameId && card.data ? card.data.game : active;
  // A published or ended game counts as not loaded until its card is there, since it would
  // otherwise appear without its marks. A draft needs none and shows at once.
  return {
    ...reading,
    game: game && game.status !== 'draft' && !card.data ? undefined : game,
    failed: reading.failed || card.failed,
    refresh() {
      reading.refresh();
      if (gameId) card.refresh();
    },
    completions: card.data?.completions ?? [],
  };
}

function NewGame({ eventId }: { eventId: string }) {
  const { user } = useAuth();
  const { isSending, run } = useSending();
  // Sends nothing without a user, in whose name the game is created. A missing or empty first name
  // becomes "Ops".
  const create = () =>
    run(async () => user && createDraftGame(eventId, { id: user.userId, name: user.firstName || 'Ops' }), {
      failureTitle: 'Error',
      failureMessage: 'Failed to create game.',
    });
  return (
    <EmptyState
      icon="grid-outline"
      title="No Bingo Game Yet"
      message="Create a bingo card for this event. Fill in 24 items, then publish for all tent staff."
      action={{ label: 'Create Bingo Game', busy: isSending, onPress: () => void create() }}
    />
  );
}
