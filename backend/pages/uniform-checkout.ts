import { takePayments } from '../functions/uniforms/takePayments';
import type { PageCall } from '../server/pages';

import { pageResponse } from './kit/document';
import { expiredCheckout } from './kit/expiredCheckout';
import { html } from './kit/html';

interface Checkout {
  is_paid: boolean;
  /** The address that leads back to the app. */
  return_to: string;
}

const SESSION = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/;

/** Leads buyers from the payment page back to the app, to their orders if they have paid, and otherwise to their cart. */
export default async function afterPayment(call: PageCall): Promise<Response> {
  let checkout = await findCheckout(call);
  if (checkout && !checkout.is_paid) {
    await takePayments(call);
    checkout = await findCheckout(call);
  }
  if (!checkout) return expiredCheckout();
  const { is_paid, return_to } = checkout;
  const content = html`<main>
    ${is_paid && html`<p class="mark" aria-hidden="true">✓</p>`}
    <h1>${is_paid ? 'Thank you, your order is paid' : 'Your order isn’t paid yet'}</h1>
    <p>
      <a class="button" id="back" href="${return_to}${is_paid ? 'uniforms/success' : 'uniforms/cart'}"
        >Back to the app</a
      >
    </p>
  </main>`;
  // The page opens the app by itself where the browser allows it.
  const script = "location.replace(document.getElementById('back').href);";
  return pageResponse({ title: is_paid ? 'Paid' : 'Payment', content, script });
}

async function findCheckout({ body, asService }: PageCall): Promise<Checkout | undefined> {
  if (typeof body.session !== 'string' || !SESSION.test(body.session)) return undefined;
  const { rows } = await asService((sql) =>
    sql.query<Checkout>(
      'select order_id is not null as is_paid, return_to from uniforms.checkouts where id = $1',
      [body.session],
    ),
  );
  return rows[0];
}
