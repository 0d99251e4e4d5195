import { createContext, useContext, useState, useSyncExternalStore, type ReactNode } from 'react';

import type { CadIncidentRow, CadUnitRow } from '@/api/dispatch/board';
import { createStore, useStore } from '@/lib/state/store';
import { changed } from '@/services/data/reads';

import { useLoaded, type Loaded } from '../data/useLoaded';

import { boardOf, withIncident, withUnit, type BoardRows } from './board';

const NONE: BoardRows = { incidents: [], units: [], locations: [] };

export type Board = ReturnType<typeof createBoard>;

function createBoard(eventKey: string) {
  const rows = boardOf(eventKey);
  /** For each change that is being saved, its unit as it was when somebody tapped. */
  const saving = createStore<{ units: readonly CadUnitRow[] }>({ units: [] });
  return {
    eventKey,
    rows,
    current: () => rows.current() ?? NONE,
    saving,
    /** `takeIncident` and `takeUnit` put the answer of a write onto the board. */
    takeIncident: (row: CadIncidentRow) => rows.change((held) => withIncident(held, row)),
    takeUnit: (row: CadUnitRow) => rows.change((held) => withUnit(held, row)),
    /** Call the returned function once the change is saved, or has failed. */
    startSaving(unit: CadUnitRow): () => void {
      // A copy, as two changes may start from the same row.
      const tapped = { ...unit };
      saving.change({ units: [...saving.current().units, tapped] });
      return () => saving.change({ units: saving.current().units.filter((other) => other !== tapped) });
    },
    refresh: () => changed(...rows.name),
  };
}

type Loading = Omit<Loaded<BoardRows>, 'data'> & { isLoaded: boolean };

const BoardContext = createContext<Board | null>(null);
const LoadingContext = createContext<Loading | null>(null);

/**
 * Holds the board of one event. Pass the event's key as the component's `key`, too, since another event needs a new board.
 */
export function BoardProvider({ eventKey, children }: { eventKey: string; children: ReactNode }) {
  const [board] = useState(() => createBoard(eventKey));
  const { data, failed, oldSince, isRefreshing, refresh } = useLoaded(board.rows);
  const loading = { isLoaded: data !== undefined, failed, oldSince, isRefreshing, refresh };
  return (
    <BoardContext value={board}>
      <LoadingContext value={loading}>{children}</LoadingContext>
    </BoardContext>
  );
}

function useWithin<Value>(context: React.Context<Value | null>): Value {
  const value = useContext(context);
  if (!value) throw new Error('This needs a BoardProvider');
  return value;
}

export const useBoard = () => useWithin(BoardContext);
export const useBoardLoading = () => useWithin(LoadingContext);

/**
 * A part of the board. The component is drawn again only when `choose` returns something else, so choose objects that stay
 * the same while nothing has changed.
 */
export function useOnBoard<Part>(choose: (rows: BoardRows) => Part): Part {
  const board = useBoard();
  const read = () => choose(board.current());
  return useSyncExternalStore(board.rows.subscribe, read, read);
}

/**
 * Whether a change of this unit is being saved. Once the board has heard of the unit's new status, the next one can be set,
 * even if the answer is late.
 */
export const useIsSaving = ({ id, status_changed_at }: CadUnitRow) =>
  useStore(useBoard().saving).units.some(
    (tapped) => tapped.id === id && tapped.status_changed_at === status_changed_at,
  );

export const useIncident = (incidentId: string | null) =>
  useOnBoard(({ incidents }) => incidents.find(({ id }) => id === incidentId));

export const useUnit = (unitId: string | null) =>
  useOnBoard(({ units }) => units.find(({ id }) => id === unitId));

/** The unit with this call sign. If two units have it, the one that is on the incident. */
export const useUnitNamed = (callSign: string, incidentId: string) =>
  useOnBoard(({ units }) => {
    const named = units.filter((unit) => unit.unit_id_searchable === callSign);
    return named.find((unit) => unit.active_incident_id === incidentId) ?? named[0];
  });
