import { SHIPPING_CENTS } from '../../functions/uniforms/shipping';
import { pageResponse } from '../../pages/kit/document';
import { expiredCheckout } from '../../pages/kit/expiredCheckout';
import { startCall } from '../../server/functions/call';
import type { Service } from '../../server/requests';
import { SERVICE } from '../../server/tokens';
import type { Backend } from '../backend';
import { paymentForm, type Checkout } from './paymentForm';
import { pay } from './payments';

const CHECKOUT = /^\/pay\/([\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12})$/;

/** Stands in for the payment service's page, where the buyer pays, is refused, or turns back. */
export const paymentPage: Service<Backend> = async (request, backend) => {
  const { body } = await startCall(request, backend, null);
  const id = CHECKOUT.exec(new URL(request.url).pathname)?.[1];
  const checkout = id && (await findCheckout(backend, id));
  if (!checkout) return expiredCheckout();
  if (request.method === 'POST' && !checkout.is_paid) {
    const address = typeof body.address === 'string' ? body.address.trim().slice(0, 2000) : '';
    if (!address) return show(checkout, 'Please enter a shipping address.');
    if (body.card === 'refused') {
      return show(checkout, 'Your card was declined. Try another one.', address);
    }
    const { shipping, sub_total } = checkout;
    await pay(backend.database, { id, shipping, address }, sub_total + shipping);
  } else if (!checkout.is_paid) {
    return show(checkout);
  }
  return new Response(null, { status: 303, headers: { location: checkout.back } });
};

async function findCheckout({ database, origin }: Backend, id: string) {
  const { rows } = await database.as(SERVICE, (sql) =>
    sql.query<Checkout>(
      `select id, lines, sub_total, return_to, order_id is not null as is_paid from uniforms.checkouts c
       where id = $1 and (order_id is not null or uniforms.is_payable(c))`,
      [id],
    ),
  );
  return (
    rows[0] && { ...rows[0], shipping: SHIPPING_CENTS, back: `${origin}/uniform-checkout?session=${id}` }
  );
}

function show(checkout: Checkout, problem?: string, address = ''): Response {
  return pageResponse({ title: 'Payment', ...paymentForm({ checkout, problem, address }) });
}
