import { FunctionFailure, type FunctionCall } from '../server/functions/call';
import { activeUser } from './people/caller';

/** Answers with the address of the page on which somebody pays for what is in their cart. */
export default async function createCheckoutSession(call: FunctionCall) {
  const buyer = await activeUser(call);
  const { items } = call.body;
  if (!Array.isArray(items)) throw new FunctionFailure(400, 'items must be a list');
  const { rows } = await call.asService((sql) =>
    sql.query<{ id: string }>('select uniforms.open_checkout($1, $2, $3) as id', [
      buyer,
      JSON.stringify(items),
      appOf(call.request),
    ]),
  );
  return { url: `${call.backend.origin}/uniform-checkout?session=${rows[0]!.id}` };
}

/** The address that leads back to the app: its own scheme on phones, the page's origin in browsers. */
function appOf({ headers }: Request): string {
  const origin = headers.get('origin') ?? '';
  return /^https?:\/\/[\w.:[\]-]+$/.test(origin) ? `${origin}/` : 'sentrova://';
}
