import { FunctionFailure } from '../server/functions/call';
import { notify } from '../server/notify';
import type { PageCall } from '../server/pages';
import { pay } from '../server/payments';

import { paidNotice, paymentForm, type Checkout } from './checkout/paymentForm';
import { pageResponse } from './kit/document';
import { html } from './kit/html';

const SHIPPING_CENTS = 795;
const SESSION = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/;

/** Stands in for the payment service's page, where the buyer pays, is refused, or turns back. */
export default async function checkoutPage(call: PageCall): Promise<Response> {
  const checkout = await findCheckout(call);
  if (!checkout) {
    const content = html`<main>
      <h1>This page has expired</h1>
      <p>Please open your cart in the app again.</p>
    </main>`;
    return pageResponse({ title: 'Payment', content });
  }
  if (call.request.method !== 'POST') return show(checkout);
  if (checkout.is_paid) return show(checkout);
  const address = typeof call.body.address === 'string' ? call.body.address.trim().slice(0, 2000) : '';
  if (!address) return show(checkout, 'Please enter a shipping address.');
  if (call.body.card === 'refused')
    return show(checkout, 'Your card was declined. Try another one.', address);
  await takePayment(call, checkout, address);
  return show({ ...checkout, is_paid: true });
}

function show(checkout: Checkout, problem?: string, address = ''): Response {
  if (checkout.is_paid) return pageResponse({ title: 'Paid', ...paidNotice(checkout) });
  return pageResponse({ title: 'Payment', ...paymentForm({ checkout, problem, address }) });
}

async function findCheckout({ body, asService }: PageCall): Promise<Checkout | undefined> {
  if (typeof body.session !== 'string' || !SESSION.test(body.session)) return undefined;
  const { rows } = await asService((sql) =>
    sql.query<Omit<Checkout, 'shipping'>>(
      `select id, lines, sub_total, return_to, order_id is not null as is_paid from uniforms.checkouts c
       where id = $1 and (order_id is not null or uniforms.is_payable(c))`,
      [body.session],
    ),
  );
  return rows[0] && { ...rows[0], shipping: SHIPPING_CENTS };
}

interface Placed {
  order_key: string;
  order_number: number;
  buyer: string;
  pieces: number;
  total: number;
}

async function takePayment(
  { backend, asService }: PageCall,
  { id, sub_total, shipping }: Checkout,
  address: string,
): Promise<void> {
  const { intent, charge } = await pay(backend.database, id, sub_total + shipping);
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
