import {
  boardFeeds,
  fetchBoard,
  refreshEventCrews,
  type CadIncidentRow,
  type CadUnitRow,
  type IncidentLocationRow,
} from '@/api/dispatch/board';
import { createStore } from '@/lib/state/store';
import { messageOf } from '@/lib/text/errorText';
import { isConnected, watchConnection } from '@/services/connection';
import { followLive, type Follower, type LiveChange } from '@/services/data/live';

import { withChanged, withLoaded } from './boardRows';

export interface BoardState {
  /** The highest number first. */
  incidents: CadIncidentRow[];
  /** By call sign. */
  units: CadUnitRow[];
  locations: IncidentLocationRow[];
  isLoaded: boolean;
  /** The last load didn't work. */
  hasFailed: boolean;
  isRefreshing: boolean;
  /** Until when the board is known to be right, unless it is right now. */
  oldSince: Date | null;
  /** The units that something is being written about. */
  savingUnits: readonly string[];
}

export type Board = ReturnType<typeof createBoard>;

/** What happens while the board is read may not be in the answer yet. */
type Change = (state: BoardState) => Partial<BoardState>;

/** One event's incidents, units and places, as they are now. */
export function createBoard(eventKey: string) {
  const { current, change, subscribe } = createStore<BoardState>({
    incidents: [],
    units: [],
    locations: [],
    isLoaded: false,
    hasFailed: false,
    isRefreshing: false,
    oldSince: null,
    savingUnits: [],
  });
  let follower: Follower | undefined;
  let changesDuringLoad: Change[] = [];
  let isLive = false;
  let rightUntil = 0;

  function apply(made: Change): void {
    changesDuringLoad.push(made);
    change(made(current()));
  }

  async function load(): Promise<void> {
    const crews = refreshEventCrews(eventKey);
    if (!current().isLoaded) await crews.catch(() => {});
    changesDuringLoad = [];
    try {
      const { incidents, units, locations } = await fetchBoard(eventKey);
      const held = current();
      const duringLoad = changesDuringLoad;
      rightUntil = Date.now();
      change({
        incidents: withLoaded(held.incidents, incidents),
        units: withLoaded(held.units, units),
        locations: locations ?? held.locations,
        isLoaded: true,
        hasFailed: false,
        oldSince: null,
      });
      duringLoad.forEach((made) => change(made(current())));
      if (!isConnected()) markOld();
    } catch (error) {
      console.warn('[Dispatch] The board did not load:', messageOf(error));
      change({ hasFailed: true });
      markOld();
    } finally {
      change({ isRefreshing: false });
    }
  }

  function markOld(): void {
    if (!current().isLoaded || current().oldSince) return;
    change({ oldSince: new Date(isLive ? Date.now() : rightUntil) });
  }

  function hear({ table, event, row }: LiveChange): void {
    if (table === 'cad_incidents' && row && event !== 'DELETE') takeIncident(row as CadIncidentRow, event);
    else if (table === 'cad_units' && row && event !== 'DELETE') takeUnit(row as CadUnitRow, event);
    else follower?.reload();
  }

  function takeIncident(row: CadIncidentRow, event: 'INSERT' | 'UPDATE' = 'INSERT'): void {
    const isHeld = current().incidents.some(({ id }) => id === row.id);
    if (!isHeld && event === 'UPDATE') return follower?.reload();
    apply(({ incidents }) => ({
      incidents: incidents.some(({ id }) => id === row.id)
        ? withChanged(incidents, row)
        : [row, ...incidents],
    }));
  }

  function takeUnit(row: CadUnitRow, event: 'INSERT' | 'UPDATE' = 'INSERT'): void {
    const isHeld = current().units.some(({ id }) => id === row.id);
    if (!isHeld && event === 'UPDATE') return follower?.reload();
    apply(({ units }) => ({
      units: units.some(({ id }) => id === row.id) ? withChanged(units, row) : [...units, row],
    }));
  }

  return {
    eventKey,
    current,
    subscribe,
    /** Puts in what a write has answered. */
    takeIncident: (row: CadIncidentRow) => takeIncident(row),
    takeUnit: (row: CadUnitRow) => takeUnit(row),
    setSaving(unitId: string, isSaving: boolean): void {
      const others = current().savingUnits.filter((id) => id !== unitId);
      change({ savingUnits: isSaving ? [...others, unitId] : others });
    },
    refresh(): void {
      change({ isRefreshing: true });
      follower?.reload();
    },
    /** Loads the board and keeps it right until the returned function is called. */
    follow(): () => void {
      const stopWatching = watchConnection((isBack) => !isBack && markOld());
      follower = followLive({
        name: `cad-lite:${eventKey}`,
        feeds: boardFeeds(eventKey),
        onEvent: hear,
        reload: load,
        onLive(isUp) {
          if (isLive) rightUntil = Date.now();
          isLive = isUp;
        },
      });
      follower.reload();
      return () => {
        stopWatching();
        follower?.stop();
      };
    },
  };
}
