import { FunctionFailure, textIn, type FunctionCall } from '../server/functions/call';

const MAX_EVENTS = 100;

/** Stores a batch of events that a phone has gathered. Onlookers send some, too. */
export default async function logClientEvent({ body, caller, asService }: FunctionCall) {
  if (!caller.userId) throw new FunctionFailure(401, 'Sign in first');
  const client = textIn(body, 'client');
  const { events } = body;
  if (!Array.isArray(events) || events.length > MAX_EVENTS) {
    throw new FunctionFailure(400, `events must be a list of at most ${MAX_EVENTS}`);
  }
  // An onlooker's events are recorded under their own name.
  const onlooker = caller.claims.act as { sub: string } | undefined;
  const { affectedRows } = await asService((sql) =>
    sql.query(
      `insert into client_events (client, event, occurred_at, trace_id, route_pattern, route_name, entity_type,
         entity_id, correlation_keys, auth_user_id)
       select $1, event, occurred_at, trace_id, route_pattern, route_name, entity_type, entity_id,
         coalesce(correlation_keys, '{}'), $2
       from jsonb_populate_recordset(null::client_events, $3)`,
      [client, onlooker?.sub ?? caller.userId, JSON.stringify(events)],
    ),
  );
  return { logged: affectedRows };
}
