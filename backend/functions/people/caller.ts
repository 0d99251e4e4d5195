import { FunctionFailure, signedInUser, type FunctionCall } from '../../server/functions/call';

/** The caller's account id, if their account is active. They may also be a client, who works for a venue. */
export function activeUser(call: FunctionCall): Promise<string> {
  return requireCaller(call, 'select caller.account() is not null as allowed');
}

/** The caller's account id, if they work for the firm. */
export function activeColleague(call: FunctionCall): Promise<string> {
  return requireCaller(call, 'select caller.is_staff() as allowed');
}

async function requireCaller(call: FunctionCall, question: string): Promise<string> {
  const userId = signedInUser(call);
  const { rows } = await call.asCaller((sql) => sql.query<{ allowed: boolean }>(question));
  if (!rows[0]?.allowed) throw new FunctionFailure(403, "You don't have permission to do this");
  return userId;
}
