import { handOverBlocks, type HandOver } from '../papers/narcoticsLog';
import { writePaper } from '../papers/paper';
import { FunctionFailure, signedInUser, textIn, type FunctionCall } from '../server/functions/call';

/** A PDF that tells who had an event's narcotics kits and when, for people who run units. */
export default async function narcoticsLog(call: FunctionCall): Promise<Response> {
  signedInUser(call);
  await call.asCaller((sql) => sql.query('select caller.must(caller.runs_units())'));
  const eventId = textIn(call.body, 'event_id');
  const { events, handOvers } = await call.asCaller(async (sql) => {
    const { rows: events } = await sql.query<{ event_name: string | null; zone: string | null }>(
      'select event_name, event_zone(bubble_id) as zone from events where bubble_id = $1',
      [eventId],
    );
    const { rows: handOvers } = await sql.query<HandOver>(
      `select l.action, l.logged_at, l.actor_name, l.witness_name, l.witness_signature, t.provider_name
       from crew_turnout_logs l join crew_turnouts t on t.id = l.turnout_id
       where l.event_id = $1 and l.action in ('narcotics_signed_in', 'narcotics_signed_out')
       order by l.logged_at`,
      [eventId],
    );
    return { events, handOvers };
  });
  const event = events[0];
  if (!event) throw new FunctionFailure(404, 'This event no longer exists');

  const paper = await writePaper({
    title: 'Narcotics Log',
    subtitle: event.event_name ?? undefined,
    blocks: handOverBlocks(handOvers, event.zone ?? 'UTC'),
    footer: `Narcotics Log · ${event.event_name ?? 'Event'}`,
  });
  return new Response(paper as Uint8Array<ArrayBuffer>, {
    headers: { 'content-type': 'application/pdf', 'cache-control': 'no-store' },
  });
}
