import { type FunctionCall, FunctionFailure, RefusedForGood, textIn } from '../server/functions/call';
import { writeLetter } from '../server/outside/letters';
import { activeColleague } from './people/caller';

interface Refund {
  id: string;
  amount: number;
  cancels: boolean;
  state: 'asked' | 'done' | 'refused';
  reference: string | null;
  /** The payment from which money goes back. Null when nothing was paid. */
  payment: string | null;
}

/** Refunds a uniform order or one of its lines, cancels an order, or mails the buyer its status. */
export default async function manageOrder(call: FunctionCall) {
  const manager = await activeColleague(call);
  const { body } = call;
  const order = textIn(body, 'bubble_order_id');
  const seen = {
    refundedCents: countIn(body, 'refunded_cents'),
    shipmentsSent: countIn(body, 'sent_shipments'),
  };
  switch (textIn(body, 'action')) {
    case 'refund':
      return giveBack(call, manager, order, {
        ...seen,
        item: idIn(body.item_id),
        amount: countIn(body, 'amount_cents'),
      });
    case 'cancel':
      return giveBack(call, manager, order, { ...seen, isCancelling: true });
    case 'update_status':
      return tellBuyer(call, order);
    default:
      throw new FunctionFailure(400, 'Unknown action');
  }
}

interface Wanted {
  item?: string | null;
  /** In cents. Without it, all that is left is refunded. */
  amount?: number | null;
  /** How much of the line or the order had been refunded when the manager looked. */
  refundedCents: number | null;
  /** How many shipments had left when the manager looked. */
  shipmentsSent: number | null;
  isCancelling?: boolean;
}

async function giveBack(call: FunctionCall, manager: string, order: string, wanted: Wanted) {
  // An earlier refund may have got no answer from the payment service. It is finished first, to know how much money has gone
  // back.
  await settleAll(call, order);
  const { item = null, amount = null, refundedCents, shipmentsSent, isCancelling = false } = wanted;
  const key = typeof call.body.idempotency_key === 'string' ? call.body.idempotency_key : null;
  const { rows } = await call.asService((sql) =>
    sql.query<{ id: string }>('select id from uniforms.begin_refund($1, $2, $3, $4, $5, $6, $7, $8)', [
      manager,
      order,
      item,
      amount,
      isCancelling,
      key,
      refundedCents,
      shipmentsSent,
    ]),
  );
  const [begun] = await refundsOf(call, 'r.id = $1', [rows[0]!.id]);
  const reference = begun!.state === 'done' ? begun!.reference : await settle(call, begun!);
  return { ok: true, refund_id: reference, amount_cents: begun!.amount };
}

/**
 * Finishes refunds that got no answer from the payment service, or during which the server stopped. Without an order, it
 * does so for all orders.
 */
export async function settleAll(call: FunctionCall, order = ''): Promise<void> {
  const asked = await refundsOf(call, `r.state = 'asked' and $1 in (o.bubble_id, '')`, [order]);
  // A refund that can't be finished yet doesn't hold up the others.
  for (const refund of asked) await settle(call, refund).catch(() => {});
}

/** Returns the money first, then records the refund in the order. */
async function settle(call: FunctionCall, { id, amount, cancels, payment }: Refund): Promise<string | null> {
  try {
    const reference =
      payment && amount > 0 ? await call.backend.outside.refund({ id, payment, cents: amount }) : null;
    await call.asService((sql) => sql.query('select uniforms.finish_refund($1, $2)', [id, reference]));
    return reference;
  } catch (error) {
    if (!(error instanceof RefusedForGood)) throw error;
    await call.asService((sql) =>
      sql.query("update uniforms.refunds set state = 'refused' where id = $1 and state = 'asked'", [id]),
    );
    throw new FunctionFailure(402, `${error.message}${cancels ? ' The order was not cancelled.' : ''}`);
  }
}

async function refundsOf(call: FunctionCall, condition: string, values: unknown[]): Promise<Refund[]> {
  const { rows } = await call.asService((sql) =>
    sql.query<Refund>(
      `select r.id, r.amount, r.cancels, r.state, r.reference,
         coalesce(nullif(o.stripe_payment_intent_id, ''), nullif(o.charge_id, '')) as payment
       from uniforms.refunds r join orders o on o.id = r.order_id where ${condition} order by r.created_at`,
      values,
    ),
  );
  return rows;
}

async function tellBuyer(call: FunctionCall, order: string) {
  const { rows } = await call.asCaller((sql) =>
    sql.query<{ order_id: number; status: string; email: string | null }>(
      `select o.order_id, o.status, u.email from orders o join users u on u.bubble_user_id = o.customer
       where o.bubble_id = $1 and uniforms.may_run(caller.person())`,
      [order],
    ),
  );
  const [told] = rows;
  if (!told) throw new FunctionFailure(404, 'There is no such order');
  const { email: to, order_id, status } = told;
  if (to) {
    const subject = `Your uniform order #${order_id}: ${status}`;
    await call.asService((sql) => writeLetter(sql, { to, subject }));
  }
  return { ok: true };
}

function idIn(value: unknown): string | null {
  if (value === undefined || value === null) return null;
  if (typeof value !== 'string') throw new FunctionFailure(400, 'item_id must be a text');
  return value;
}

function countIn(body: Record<string, unknown>, name: string): number | null {
  const value = body[name] ?? null;
  if (value !== null && !Number.isSafeInteger(value)) {
    throw new FunctionFailure(400, `${name} must be a whole number`);
  }
  return value as number | null;
}
