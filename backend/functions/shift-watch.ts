import type { FunctionCall } from '../server/functions/call';
import { oneByOne } from '../server/functions/oneByOne';
import { notify } from '../server/notify';

const MINUTES_UNTIL_REMINDER = 30;

interface EndedShift {
  bubble_id: string;
  provider: string;
  event_name: string;
  shift_end_date: Date;
  /** The open question whether the provider is at this shift at all, if the server has checked them in to it. */
  question: Question | null;
}

interface Question {
  id: string;
  prev_shift_id: string;
  next_shift_id: string;
  boundary_at: Date | string;
}

interface Rollover extends Question {
  provider: string;
  venue_name: string | null;
}

export const everyMinute = true;

/**
 * Checks providers in to a shift that follows right after the last one at the same place, and reminds those who are still
 * clocked in after their shift. Also ends what nobody else does, such as forgotten hours and requests for shifts that are
 * over.
 */
export default async function shiftWatch({ backend, asService }: FunctionCall) {
  const rollovers = await rollOver(asService);
  await asService((sql) => sql.query('select market.end_past_requests()'));
  await asService((sql) => sql.query('select hours.hand_in_forgotten()'));
  // Locked shifts are skipped: their providers may be checking out at this moment.
  const { rows: nudged } = await asService((sql) =>
    sql.query<EndedShift>(
      `update shifts s set last_nudged_at = now(), modified_date = now()
       where id in (
         select id from shifts
         where clock_in is not null and clock_out is null
           and greatest(shift_end_date, last_extended_at) < now() - make_interval(mins => $1)
           and (last_nudged_at is null or last_nudged_at < last_extended_at)
           and not shift_clock.is_undisturbed(shifts)
         order by id for no key update skip locked
       )
       returning bubble_id, provider, shift_end_date,
         coalesce((select event_name from events e where e.bubble_id = s.event), 'your shift') as event_name,
         (select to_jsonb(r) from shift_rollover_pending r
          where next_shift_id = s.bubble_id and r.status = 'awaiting_confirm') as question`,
      [MINUTES_UNTIL_REMINDER],
    ),
  );

  await oneByOne(rollovers, (rollover) =>
    notify(backend, {
      to: [rollover.provider],
      category: 'shift',
      title: 'Your next shift started',
      body: "Confirm you're still on-site.",
      data: { ...opening(rollover), venueName: rollover.venue_name },
    }),
  );
  await oneByOne(nudged, ({ bubble_id, provider, event_name, shift_end_date, question }) =>
    notify(backend, {
      to: [provider],
      category: 'shift',
      title: "You're still clocked in",
      body: `Are you still working at ${event_name}?`,
      data: question
        ? opening(question)
        : {
            type: 'shift',
            subtype: 'shift_nudge',
            shiftId: bubble_id,
            eventName: event_name,
            scheduledEnd: shift_end_date,
          },
    }),
  );
  await asService((sql) => sql.query('select dispatch.end_missed_shifts()'));
  return { rollovers: rollovers.length, nudged: nudged.length };
}

const opening = (question: Question) => ({
  type: 'shift_rollover',
  rolloverId: question.id,
  prevShiftId: question.prev_shift_id,
  nextShiftId: question.next_shift_id,
  prevEnd: question.boundary_at,
  nextStart: question.boundary_at,
});

/** Each provider is checked in to their next shift in a transaction of their own, so that none has to wait for another. */
async function rollOver(asService: FunctionCall['asService']): Promise<Rollover[]> {
  const { rows: due } = await asService((sql) =>
    sql.query<{ prev: string; next: string }>(
      'select p.id as prev, n.id as next from shifts p join shifts n on shift_clock.runs_into(p, n)',
    ),
  );
  const rollovers: Rollover[] = [];
  await oneByOne(due, async ({ prev, next }) => {
    const { rows } = await asService(async (sql) => {
      const begun = await sql.query<{ id: string | null }>('select shift_clock.roll_over($1, $2) as id', [
        prev,
        next,
      ]);
      return sql.query<Rollover>(
        `select r.*, s.provider, coalesce(v.name, e.event_name) as venue_name
         from shift_rollover_pending r join shifts s on s.bubble_id = r.next_shift_id
         left join events e on e.bubble_id = s.event left join venues v on v.bubble_id = e.venue
         where r.id = $1`,
        [begun.rows[0]!.id],
      );
    });
    rollovers.push(...rows);
  });
  return rollovers;
}
