import { useEffect, useEffectEvent, useRef, useState } from 'react';

import { completeGame, type BingoCompletion, type BingoGameRecord } from '@/api/bingo/games';
import { tentsWithLine } from '@/api/bingo/rules';
import type { MedicalFacility } from '@/api/facilities';

interface Winner {
  id: string;
  name: string;
}

interface WinnerOptions {
  game: BingoGameRecord | null | undefined;
  completions: readonly BingoCompletion[];
  facilities: readonly MedicalFacility[];
  isOps: boolean;
}

/** The tent to celebrate, each only once a visit. On the phone of somebody who runs the event, this also ends the game. */
export function useWinner({ game, completions, facilities, isOps }: WinnerOptions) {
  const [winner, setWinner] = useState<Winner | null>(null);
  const announced = useRef(new Set<string>());
  /** Games that were played on this visit. */
  const played = useRef(new Set<string>());

  const look = useEffectEvent(() => {
    if (!game) return;
    if (game.status === 'published') played.current.add(game.id);
    // The phone may learn of a game's end before its last mark.
    const isOver = game.status === 'completed' && played.current.has(game.id);
    const won = isOver
      ? [game.winner_facility ?? '']
      : game.status === 'published'
        ? tentsWithLine(completions)
        : [];
    const id = won.find((tent) => tent && !announced.current.has(`${game.id} ${tent}`));
    if (!id) return;
    announced.current.add(`${game.id} ${id}`);
    const name = facilities.find((tent) => tent.id === id)?.facilityName || game.winner_name || 'A tent';
    setWinner({ id, name });
    // If this fails, another phone may have ended the game already, or a later visit can.
    if (isOps && !isOver) void completeGame(game.id, id, name).catch(() => {});
  });
  useEffect(() => look(), [game, completions, facilities]);

  return { winner, dismiss: () => setWinner(null) };
}
