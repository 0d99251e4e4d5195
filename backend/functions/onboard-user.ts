import type { Sql } from '../server/functionBackend';
import { FunctionFailure, textIn, type FunctionCall } from '../server/functions/call';
import { writeLetter } from '../server/outside/letters';
import { addAccount, passwordToken } from './people/accounts';
import { activeUser } from './people/caller';
import { passwordPage } from './people/passwordPage';
import { removeStranger } from './people/strangers';
import { accessOf, lockApplicant, markOnboarded, type Access } from './recruitment/hire';

const ADDRESS = /^[^\s@]+@[^\s@.]+(\.[^\s@.]+)+$/;

interface Manager {
  id: string;
  home_division: string | null;
  user_level: number;
}

const CONTRACTOR: Access = { level: 2, charting: true, scheduling: false, eventOps: false };

/**
 * Adds a contractor to the caller's division, and mails them a link to choose a password. Recruiters do the same with an
 * applicant, whom they may also give the access of a lead or of operations.
 */
export default async function onboardUser(call: FunctionCall) {
  const { body, backend } = call;
  const candidateId = optional(body.candidate_id);
  const manager = await findManager(call, candidateId !== null);
  const access = candidateId ? accessOf(body, manager.user_level) : CONTRACTOR;
  const firstName = textIn(body, 'first_name').trim();
  const lastName = textIn(body, 'last_name').trim();
  const email = textIn(body, 'email').trim().toLowerCase();
  const phone = optional(body.phone);
  const role = optional(body.primary_role);
  if (!firstName || !lastName) throw new FunctionFailure(400, 'First and last name are required.');
  if (!ADDRESS.test(email)) throw new FunctionFailure(400, 'Enter a valid email address.');

  const checked = await backend.database.asOwner(async (sql) => {
    if (candidateId) await lockApplicant(sql, candidateId);
    const stateId = await stateOf(sql, optional(body.state));
    const { level, charting, scheduling, eventOps } = access;
    const sent = [email, firstName, lastName, phone, stateId, role, candidateId];
    if (await hasJustAdded(sql, manager, [...sent, level, charting, scheduling, eventOps])) return null;
    await refuseTaken(sql, email);
    const number = await numberOf(sql, phone);
    await removeStranger(sql, email);
    return { number, stateId };
  });
  if (!checked) return { success: true };

  // The project's accounts are made outside of our transactions. One that got no person is removed at the next try.
  const account = await addAccount(backend, { email });
  const link = passwordPage(call, await passwordToken(backend, email));
  await backend.database.asOwner(async (sql) => {
    await sql.query("select set_config('activity.actor', $1, true)", [manager.id]);
    await sql.query(
      `with person as (
         insert into staff.people (bubble_user_id, auth_user_id, first_name, last_name, full_name, email, phone, phone_e164,
           home_state_id, authorized_states, home_division, primary_role, approved_roles, level_display, user_level,
           travel_mode, p_charting, p_scheduling, p_event_ops, bubble_created_date)
         select legacy.new_id(), $1, $2, $3, concat_ws(' ', $2::text, $3::text), $4, $5, $6, $7,
           array_remove(array[$7], null), $8, $9, array_remove(array[$9], null), level.label, level.number,
           'driving', $11, $12, $13, now()
         from staff.levels() level where level.number = $10
         returning *
       )
       select activity.start('edge_action', 'contractor_added', 'Added ' || full_name, 'user', bubble_user_id, id,
         jsonb_build_object('email', email)) from person`,
      [
        account,
        firstName,
        lastName,
        email,
        phone,
        checked.number,
        checked.stateId,
        manager.home_division ?? 'Halvoric',
        role,
        access.level,
        access.charting,
        access.scheduling,
        access.eventOps,
      ],
    );
    if (candidateId) await markOnboarded(sql, candidateId, account);
    await writeLetter(sql, {
      to: email,
      subject: 'Welcome to Sentrova',
      text:
        `Hello ${firstName}, install the app on your phone, then set a password with this link. It works for an hour; ` +
        'after that, "Forgot password" in the app sends you a new one.',
      link,
    });
  });
  return { success: true };
}

async function findManager(call: FunctionCall, isForApplicant: boolean): Promise<Manager> {
  const userId = await activeUser(call);
  const { rows } = await call.backend.database.asOwner((sql) =>
    sql.query<Manager>(
      `select id, home_division, user_level from staff.people p
       where auth_user_id = $1 and case when $2 then hiring.recruits(p) else staff.manages_people(p) end`,
      [userId, isForApplicant],
    ),
  );
  if (!rows[0]) throw new FunctionFailure(403, "You don't have permission to add contractors.");
  return rows[0];
}

/**
 * Whether the caller has just added this same person, with the same access. A phone that got no answer sends the request
 * again. Any other request with this address is refused.
 */
async function hasJustAdded(sql: Sql, manager: Manager, sent: unknown[]): Promise<boolean> {
  const { rows } = await sql.query(
    `select from public.activity_events event join staff.people person on person.id = event.subject_id
       left join public.candidates applicant on applicant.onboarded_user_id = person.id
     where event.action = 'contractor_added' and event.actor_id = $1 and event.details ->> 'email' = $2
       and event.occurred_at > now() - interval '10 minutes'
       and (person.first_name, person.last_name, person.phone, person.home_state_id, person.primary_role, applicant.id,
           person.user_level, person.p_charting, person.p_scheduling, person.p_event_ops)
         is not distinct from ($3, $4, $5, $6, $7, $8, $9, $10, $11, $12)`,
    [manager.id, ...sent],
  );
  return rows.length > 0;
}

async function refuseTaken(sql: Sql, email: string): Promise<void> {
  const { rows } = await sql.query<{ full_name: string }>(
    `select full_name from staff.people p left join auth.users account on account.id = p.auth_user_id
     where $1 in (lower(p.email), account.email)`,
    [email],
  );
  if (rows[0]) throw new FunctionFailure(409, `${email} already belongs to ${rows[0].full_name}.`);
}

const optional = (value: unknown): string | null => (typeof value === 'string' && value.trim()) || null;

/** The phone number in international form. A number that can't be texted is refused. */
async function numberOf(sql: Sql, phone: string | null): Promise<string | null> {
  const { rows } = await sql.query<{ number: string | null }>('select texting.e164($1) as number', [phone]);
  const { number } = rows[0]!;
  if (phone && !number) {
    throw new FunctionFailure(
      400,
      "This phone number can't be texted. Enter 10 digits, or an international number starting with +.",
    );
  }
  return number;
}

/** The id of the state with this name or these two letters. An unknown state is refused. */
async function stateOf(sql: Sql, state: string | null): Promise<string | null> {
  const { rows } = await sql.query<{ bubble_id: string }>(
    'select bubble_id from public.us_states where lower($1) in (lower(abbreviation), lower(name), bubble_id)',
    [state],
  );
  if (state && !rows[0]) {
    throw new FunctionFailure(400, `There is no state "${state}". Enter two letters, such as NY.`);
  }
  return rows[0]?.bubble_id ?? null;
}
