import { html, type Markup } from '../../pages/kit/html';
import type { CheckoutLine } from '../../server/outside/outside';

/** Amounts are in cents. */
export interface Checkout {
  id: string;
  lines: CheckoutLine[];
  sub_total: number;
  shipping: number;
  return_to: string;
  is_paid: boolean;
}

interface Form {
  checkout: Checkout;
  problem?: string;
  /** The address that the buyer has already typed. */
  address: string;
}

interface PageParts {
  content: Markup;
  script: string;
}

export function paymentForm({ checkout, problem, address }: Form): PageParts {
  const { lines, sub_total, shipping, return_to } = checkout;
  const total = dollars(sub_total + shipping);
  const content = html`<main>
    <h1>Pay ${total}</h1>
    <p class="quiet">This page stands in for the payment service: no card is charged.</p>
    <section>
      <h2>Your order</h2>
      <dl>
        ${lines.map(
          (line) =>
            html`<dt>${[`${line.qty} × ${line.name}`, line.size, line.color].filter(Boolean).join(' · ')}</dt>
              <dd>${dollars(line.total)}</dd>`,
        )}
        <dt>Shipping</dt>
        <dd>${dollars(shipping)}</dd>
      </dl>
    </section>
    <form method="post" action="#problem">
      <section>
        <h2><label for="address">Where should we ship it?</label></h2>
        <textarea id="address" name="address" rows="3" maxlength="2000" required>${address}</textarea>
      </section>
      <fieldset>
        <legend>Card</legend>
        <div class="choices">
          <label><input type="radio" name="card" value="good" checked /><span>One that works</span></label>
          <label><input type="radio" name="card" value="refused" /><span>One that is refused</span></label>
        </div>
      </fieldset>
      ${problem ? html`<p class="error" role="alert" id="problem">${problem}</p>` : ''}
      <button class="main">Pay ${total}</button>
    </form>
    <p><a class="button" href="${return_to}uniforms/cart">Back to my cart</a></p>
  </main>`;
  return { content, script: KEEP_ADDRESS };
}

/** Keeps the typed address when the page is loaded again, such as after a lost connection. */
const KEEP_ADDRESS = `
  const address = document.getElementById('address');
  try {
    address.value = address.value || sessionStorage.getItem(location.pathname) || '';
    address.addEventListener('input', () => sessionStorage.setItem(location.pathname, address.value));
  } catch {
    // Private windows may keep nothing.
  }`;

const dollars = (cents: number) => `$${(cents / 100).toFixed(2)}`;
