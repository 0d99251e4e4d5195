/*
 * Keeps one event's dispatch board in a live store. A load fetches incidents, units and places
 * together, and merge then works single live changes into the rows already held. The result is a
 * new rows object for an insert or for an update of a held row, and null for anything else.
 */
import {
  boardFeeds,
  fetchBoard,
  refreshEventCrews,
  type CadIncidentRow,
  type CadUnitRow,
  type IncidentLocationRow,
} from '@/api/dispatch/board';
import type { LiveChange } from '@/services/data/live';
import { liveStore, type LiveStore } from '@/services/data/liveStore';

import { withChanged } from './boardRows';

export interface BoardRows {
  /** The highest number first. */
  incidents: CadIncidentRow[];
  /** By call sign. Units that were added since the last load come last. */
  units: CadUnitRow[];
  locations: IncidentLocationRow[];
}

/** One event's incidents, units and places, as they are now. */
export function boardOf(eventKey: string): LiveStore<BoardRows> {
  const board: LiveStore<BoardRows> = liveStore({
    name: ['dispatch-board', eventKey],
    feeds: boardFeeds(eventKey),
    merge,
    async load() {
      const held = board.current();
      const crews = refreshEventCrews(eventKey).catch(() => {});
      // Without a board, the fetch waits for the crews, so the first rows come after that refresh
      // has ended, even if it failed. With a board, both run side by side.
      if (!held) await crews;
      const { incidents, units, locations } = await fetchBoard(eventKey);
      return { incidents, units, locations: locations ?? held?.locations ?? [] };
    },
  });
  return board;
}

function merge(rows: BoardRows, { table, event, row }: LiveChange): BoardRows | null {
  const list = table === 'cad_incidents' ? rows.incidents : table === 'cad_units' ? rows.units : [];
  const isHeld = list.some(({ id }) => id === row?.id);
  // An update of an unknown row gives null. Changes to places also end as null, an insert at the
  // last return.
  if (event === 'DELETE' || !(isHeld || event === 'INSERT')) return null;
  if (table === 'cad_incidents') return withIncident(rows, row as CadIncidentRow);
  return table === 'cad_units' ? withUnit(rows, row as CadUnitRow) : null;
}

export function withIncident(rows: BoardRows, row: CadIncidentRow): BoardRows {
  const isHeld = rows.incidents.some(({ id }) => id === row.id);
  return { ...rows, incidents: isHeld ? withChanged(rows.incidents, row) : [row, ...rows.incidents] };
}

export function withUnit(rows: BoardRows, row: CadUnitRow): BoardRows {
  const isHeld = rows.units.some(({ id }) => id === row.id);
  return { ...rows, units: isHeld ? withChanged(rows.units, row) : [...rows.units, row] };
}
