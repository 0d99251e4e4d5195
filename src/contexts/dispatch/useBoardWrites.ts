import { assignUnit, unassignUnit } from '@/api/dispatch/assignment';
import type { CadIncidentRow, CadUnitRow } from '@/api/dispatch/board';
import { BoardFailure } from '@/api/dispatch/boardFailure';
import {
  closeIncident,
  toggleTransportMode,
  updateUnitPost,
  updateUnitStatus,
} from '@/api/dispatch/boardWrites';
import { attempt } from '@/services/attempt';

import { useBoard, type Board } from './BoardProvider';

/**
 * What a dispatcher does with units and incidents. Each function tells the dispatcher if it fails, and returns whether it
 * worked.
 */
export function useBoardWrites() {
  const board = useBoard();

  async function writeUnit(
    unit: CadUnitRow,
    write: () => Promise<{ unit: CadUnitRow; incident?: CadIncidentRow | null }>,
  ): Promise<boolean> {
    const endSaving = board.startSaving(unit);
    const isDone = await orTell(board, async () => {
      const { unit: changed, incident } = await write();
      board.takeUnit(changed);
      if (incident) board.takeIncident(incident);
    });
    endSaving();
    return isDone;
  }

  return {
    assign: (unit: CadUnitRow, incident: CadIncidentRow) => writeUnit(unit, () => assignUnit(unit, incident)),
    unassign: (unit: CadUnitRow) =>
      writeUnit(unit, () => {
        const { incidents } = board.current();
        return unassignUnit(unit, incidents.find(({ id }) => id === unit.active_incident_id) ?? null);
      }),
    setStatus: (unit: CadUnitRow, status: string) =>
      writeUnit(unit, async () => ({ unit: await updateUnitStatus(unit, status) })),
    setPost: (unit: CadUnitRow, post: string) =>
      writeUnit(unit, async () => ({ unit: await updateUnitPost(unit, post) })),
    toggleTransport: (unit: CadUnitRow, mode: 'supine' | 'seated') =>
      writeUnit(unit, async () => ({ unit: await toggleTransportMode(unit, mode) })),
    close: (incident: CadIncidentRow) =>
      orTell(board, async () => board.takeIncident(await closeIncident(incident))),
  };
}

/** Runs a write, and tells the dispatcher if it can't be done. If the board was out of date, it is loaded again. */
const orTell = (board: Board, work: () => Promise<void>) =>
  attempt(() =>
    work().catch((error: unknown) => {
      if (error instanceof BoardFailure && error.isStale) board.refresh();
      throw error;
    }),
  );
