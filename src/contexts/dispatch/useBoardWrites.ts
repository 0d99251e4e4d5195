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

  /** One thing at a time for each unit: a second tap would act on what the first one changes. */
  async function writeUnit(
    { id }: CadUnitRow,
    write: () => Promise<{ unit: CadUnitRow; incident?: CadIncidentRow | null }>,
  ): Promise<boolean> {
    if (board.saving.current().units.includes(id)) return false;
    board.setSaving(id, true);
    const isDone = await orTell(board, async () => {
      const { unit, incident } = await write();
      board.takeUnit(unit);
      if (incident) board.takeIncident(incident);
    });
    board.setSaving(id, false);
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
