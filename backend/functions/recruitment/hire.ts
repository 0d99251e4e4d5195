import type { Sql } from '../../server/functionBackend';
import { FunctionFailure } from '../../server/functions/call';

export interface Access {
  level: number;
  charting: boolean;
  scheduling: boolean;
  eventOps: boolean;
}

/**
 * The kinds of access that recruiters can give to a new colleague. They needn't have these rights themselves: they hire
 * medics without being one.
 */
const PRESETS: readonly Access[] = [
  { level: 2, charting: true, scheduling: false, eventOps: false },
  { level: 4, charting: false, scheduling: true, eventOps: true },
  { level: 5, charting: true, scheduling: false, eventOps: true },
];

export function accessOf(body: Record<string, unknown>, recruitersLevel: number): Access {
  const access = PRESETS.find(
    ({ level, charting, scheduling, eventOps }) =>
      level === body.user_level &&
      charting === Boolean(body.p_charting) &&
      scheduling === Boolean(body.p_scheduling) &&
      eventOps === Boolean(body.p_event_ops),
  );
  if (!access) throw new FunctionFailure(400, 'Pick a role preset.');
  if (access.level > recruitersLevel) {
    throw new FunctionFailure(403, 'You can only give access levels up to your own.');
  }
  return access;
}

/** Waits for a colleague who is making an account for this applicant. Later statements see that account. */
export async function lockApplicant(sql: Sql, id: string): Promise<void> {
  const { rows } = await sql.query('select from public.candidates where id = $1 for no key update', [id]);
  if (rows.length === 0) throw new FunctionFailure(404, 'Candidate not found.');
}

export async function markOnboarded(sql: Sql, candidateId: string, accountId: string): Promise<void> {
  const { affectedRows } = await sql.query(
    `update public.candidates
     set status = 'Onboarded', welcome_email_sent_at = now(),
       onboarded_user_id = (select id from staff.people where auth_user_id = $2)
     where id = $1 and onboarded_user_id is null`,
    [candidateId, accountId],
  );
  if (affectedRows === 0) throw new FunctionFailure(409, 'This candidate already has a staff account.');
  await sql.query(`select hiring.record($1, 'onboarded')`, [candidateId]);
}
