import { FunctionFailure, signedInUser, type FunctionCall } from '../../server/functions/call';

/** The hosted user who calls, if they are active. Clients of venues are too. */
export function activeUser(call: FunctionCall): Promise<string> {
  return requireCaller(call, 'select caller.account() is not null as allowed');
}

/** The hosted user who calls, if they work for the firm. */
export function activeColleague(call: FunctionCall): Promise<string> {
  return requireCaller(call, 'select caller.is_staff() as allowed');
}

async function requireCaller(call: FunctionCall, question: string): Promise<string> {
  const userId = signedInUser(call);
  const { rows } = await call.asCaller((sql) => sql.query<{ allowed: boolean }>(question));
  if (!rows[0]?.allowed) throw new FunctionFailure(403, "You don't have permission to do this");
  return userId;
}
