import { createContext, useContext, useEffect, useState, useSyncExternalStore, type ReactNode } from 'react';

import { createBoard, type Board, type BoardState } from './board';

const BoardContext = createContext<Board | null>(null);

/** Give it the event's key as its `key`, too: another event is another board. */
export function BoardProvider({ eventKey, children }: { eventKey: string; children: ReactNode }) {
  const [board] = useState(() => createBoard(eventKey));
  useEffect(() => board.follow(), [board]);
  return <BoardContext value={board}>{children}</BoardContext>;
}

export function useBoard(): Board {
  const board = useContext(BoardContext);
  if (!board) throw new Error('useBoard needs a BoardProvider');
  return board;
}

/** A part of the board. Only who reads what has changed is drawn anew, so choose something that stays the same. */
export function useOnBoard<Part>(choose: (state: BoardState) => Part): Part {
  const { current, subscribe } = useBoard();
  const read = () => choose(current());
  return useSyncExternalStore(subscribe, read, read);
}

export const useIncident = (incidentId: string | null) =>
  useOnBoard(({ incidents }) => incidents.find(({ id }) => id === incidentId));

export const useUnit = (unitId: string | null) =>
  useOnBoard(({ units }) => units.find(({ id }) => id === unitId));

export const useUnitNamed = (callSign: string) =>
  useOnBoard(({ units }) => units.find((unit) => unit.unit_id_searchable === callSign));
