import type { Sql } from '../../server/functionBackend';
import { answerPerson, refuse } from '../../server/functions/answerPerson';
import { FunctionFailure, type FunctionCall } from '../../server/functions/call';

interface ListedShift {
  id: string;
  bubble_id: string;
  status: string;
  clock_in: Date | null;
  /** Some older shifts have no times. */
  has_times: boolean;
}

interface Move {
  sql: Sql;
  /** The row ids of the shifts that can be moved. */
  ids: string[];
  skipped: { id: string; reason: string }[];
}

/** Publishes the listed shifts or makes them drafts again. Those that can't be moved are skipped. */
export function moveShifts(
  call: FunctionCall,
  canMove: (shift: ListedShift) => boolean,
  move: (request: Move) => Promise<Record<string, unknown>>,
) {
  return answerPerson(call, async (sql, person) => {
    // The scheduling screens show the sentence of a refusal only when it comes with a success status.
    if (!person.p_scheduling) refuse('forbidden', 'Only schedulers can do this.', {}, 200);
    const wanted = call.body.shift_bubble_ids;
    if (!Array.isArray(wanted)) throw new FunctionFailure(400, 'shift_bubble_ids must be a list');
    const { rows } = await sql.query<ListedShift>(
      `select id, bubble_id, status, clock_in, shift_start_date is not null and shift_end_date is not null as has_times
       from shifts where bubble_id = any ($1) order by id for no key update`,
      [wanted],
    );
    const found = new Map(rows.map((shift) => [shift.bubble_id, shift]));
    const skipped = wanted
      .filter((id) => !found.has(id) || !canMove(found.get(id)!))
      .map((id) => ({ id, reason: found.get(id)?.status ?? 'not found' }));
    return move({ sql, ids: rows.filter(canMove).map(({ id }) => id), skipped });
  });
}
