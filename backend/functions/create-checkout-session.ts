import { FunctionFailure, type FunctionCall } from '../server/functions/call';
import type { CheckoutLine } from '../server/outside/outside';
import { activeUser } from './people/caller';
import { SHIPPING_CENTS } from './uniforms/shipping';

/** Answers with the address of the page on which somebody pays for what is in their cart. */
export default async function createCheckoutSession(call: FunctionCall) {
  const buyer = await activeUser(call);
  const { items } = call.body;
  if (!Array.isArray(items)) throw new FunctionFailure(400, 'items must be a list');
  // The payment page is opened within the transaction: without it, there is no checkout.
  const url = await call.asService(async (sql) => {
    const opened = await sql.query<{ id: string }>('select uniforms.open_checkout($1, $2, $3) as id', [
      buyer,
      JSON.stringify(items),
      appOf(call.request),
    ]);
    const { id } = opened.rows[0]!;
    const { rows } = await sql.query<{ lines: CheckoutLine[] }>(
      'select lines from uniforms.checkouts where id = $1',
      [id],
    );
    return call.backend.outside.openPayment({ id, lines: rows[0]!.lines, shipping: SHIPPING_CENTS });
  });
  return { url };
}

/** The address that leads back to the app: its own scheme on phones, the page's origin in browsers. */
function appOf({ headers }: Request): string {
  const origin = headers.get('origin') ?? '';
  return /^https?:\/\/[\w.:[\]-]+$/.test(origin) ? `${origin}/` : 'sentrova://';
}
