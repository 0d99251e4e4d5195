import { FunctionFailure, type Call } from '../../server/functions/call';
import { notify } from '../../server/notify';
import type { PaidCheckout } from '../../server/outside/outside';

interface Placed {
  order_key: string;
  order_number: number;
  buyer: string;
  pieces: number;
  total: number;
}

/** The payment page stays open for a day, and payments are looked for during a week. */
const OPEN = `select id from uniforms.checkouts where order_id is null and created_at > now() - interval '8 days'`;

/** Makes the orders of all checkouts that were paid. What was paid always becomes an order, and only one. */
export async function takePayments(call: Call<unknown>): Promise<void> {
  const { rows } = await call.asService((sql) => sql.query<{ id: string }>(OPEN));
  if (rows.length === 0) return;
  const open = new Set(rows.map(({ id }) => id));
  for (const paid of await call.backend.outside.findPayments()) {
    if (open.has(paid.id)) await placeOrder(call, paid);
  }
}

async function placeOrder({ backend, asService }: Call<unknown>, paid: PaidCheckout): Promise<void> {
  const { id, intent, charge, shipping, address } = paid;
  const { rows } = await asService((sql) =>
    sql.query<Placed>('select * from uniforms.place_order($1, $2, $3, $4, $5)', [
      id,
      intent,
      charge,
      shipping,
      address,
    ]),
  );
  const [order] = rows;
  if (!order) return;
  const { rows: managers } = await asService((sql) =>
    sql.query<{ id: string }>(
      'select auth_user_id as id from staff.people p where uniforms.may_run(p) and auth_user_id is not null',
    ),
  );
  await notify(backend, {
    to: managers.map((manager) => manager.id),
    category: 'uniform',
    title: `New uniform order #${order.order_number}`,
    body: `${order.buyer}: ${order.pieces} ${order.pieces === 1 ? 'piece' : 'pieces'}, $${(order.total / 100).toFixed(2)}`,
    data: { type: 'new_uniform_order', orderId: order.order_key },
  }).catch((error: unknown) => {
    // The buyer has paid and the order stands, even if the managers aren't notified. They find it in their list.
    if (error instanceof FunctionFailure) return;
    console.error(error);
  });
}
