import Stripe from 'stripe';

import { FunctionFailure, RefusedForGood } from '../server/functions/call';
import type { Outside, PaidCheckout } from '../server/outside/outside';
import { failInside } from './askService';
import type { Settings } from './settings';

const LONGEST_MS = 10_000;
/** Somebody can pay for a day after they have opened the page, and payments are looked for during a week. */
const OPENED_WITHIN_S = 8 * 86_400;
const MOST_AT_ONCE = 100;

/** Takes payments on Stripe's own page, and gives money back. */
export function connectPayments(
  { key, url }: NonNullable<Settings['payments']>,
  origin: string,
): Pick<Outside, 'openPayment' | 'findPayments' | 'refund'> {
  const { protocol, hostname, port } = new URL(url);
  const stripe = new Stripe(key, {
    protocol: protocol === 'http:' ? 'http' : 'https',
    host: hostname,
    port: port || undefined,
    timeout: LONGEST_MS,
    maxNetworkRetries: 1,
  });

  return {
    async openPayment({ id, lines, shipping }) {
      const back = `${origin}/uniform-checkout?session=${id}`;
      const inDollars = (unit_amount: number) => ({ currency: 'usd', unit_amount });
      const page: Stripe.Checkout.SessionCreateParams = {
        mode: 'payment',
        // A debit from a bank account is paid days later.
        allowed_payment_method_types: ['card'],
        metadata: { checkout: id },
        line_items: lines.map(({ name, size, color, qty, total }) => ({
          quantity: qty,
          price_data: {
            ...inDollars(total / qty),
            product_data: { name: [name, size, color].filter(Boolean).join(' · ') },
          },
        })),
        shipping_address_collection: { allowed_countries: ['US'] },
        shipping_options: [
          {
            shipping_rate_data: {
              type: 'fixed_amount',
              display_name: 'Shipping',
              fixed_amount: { currency: 'usd', amount: shipping },
            },
          },
        ],
        success_url: back,
        cancel_url: back,
      };
      // Under the same key, Stripe answers with the same page.
      const opened = await stripe.checkout.sessions.create(page, { idempotencyKey: id }).catch(fail);
      return opened.url!;
    },

    async findPayments() {
      const paid: PaidCheckout[] = [];
      const pages = stripe.checkout.sessions.list({
        status: 'complete',
        created: { gte: Math.floor(Date.now() / 1000) - OPENED_WITHIN_S },
        expand: ['data.payment_intent'],
        limit: MOST_AT_ONCE,
      });
      try {
        // The firm may sell other things at Stripe, too. Their buyers can choose a `client_reference_id`, but no metadata.
        for await (const page of pages) {
          if (page.payment_status === 'paid' && page.metadata?.checkout) paid.push(paidCheckout(page));
        }
      } catch (error) {
        return fail(error);
      }
      return paid;
    },

    async refund({ id, payment, cents }) {
      const paid = payment.startsWith('pi_') ? { payment_intent: payment } : { charge: payment };
      try {
        // Stripe forgets a request's key after a day, but not what stands in the refund.
        for await (const made of stripe.refunds.list({ ...paid, limit: MOST_AT_ONCE })) {
          if (made.metadata?.refund === id) return made.id;
        }
        const asked = { ...paid, amount: cents, metadata: { refund: id } };
        return (await stripe.refunds.create(asked, { idempotencyKey: id })).id;
      } catch (error) {
        // After any other failure, the money may be on its way.
        if (error instanceof Stripe.errors.StripeInvalidRequestError) throw new RefusedForGood(error.message);
        return fail(error);
      }
    },
  };
}

function paidCheckout(page: Stripe.Checkout.Session): PaidCheckout {
  const { id: intent, latest_charge } = page.payment_intent as Stripe.PaymentIntent;
  const { name, address } = page.collected_information?.shipping_details ?? {};
  const town = [address?.city, [address?.state, address?.postal_code].filter(Boolean).join(' ')];
  return {
    id: page.metadata!.checkout!,
    intent,
    charge: latest_charge as string,
    shipping: page.shipping_cost?.amount_total ?? 0,
    address: [name, address?.line1, address?.line2, town.filter(Boolean).join(', ')]
      .filter(Boolean)
      .join('\n'),
  };
}

function fail(error: unknown): never {
  const { statusCode = 503 } = error as Partial<Stripe.errors.StripeError>;
  if (statusCode < 500) return failInside('The payment service refused this.', error);
  console.error('The payment service didn’t answer:', error);
  throw new FunctionFailure(503, 'The payment service didn’t answer. Please try again.');
}
