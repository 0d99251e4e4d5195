import type { Database } from './database';

/**
 * A payment, with the two ids by which the payment service knows it. This service moves no money: it takes every payment,
 * and remembers refunds.
 */
export interface Payment {
  intent: string;
  charge: string;
}

/** Thrown when the service refuses a refund. The message is written for people. */
export class PaymentRefusal extends Error {}

/** Pays once for each key: a repeated call returns the same payment. */
export async function pay(database: Database, key: string, cents: number): Promise<Payment> {
  const payment = { intent: `pi_${key}`, charge: `ch_${key}` };
  await database.asOwner((sql) =>
    sql.query(
      'insert into payments.charges (intent, charge, amount) values ($1, $2, $3) on conflict do nothing',
      [payment.intent, payment.charge, cents],
    ),
  );
  return payment;
}

interface Refund {
  /** A refund that is asked for again under the same id is made only once. */
  id: string;
  /** The payment's intent, or else its charge. */
  payment: string;
  cents: number;
}

/** Gives money back from a payment. Returns the service's id for the refund. */
export function refund(database: Database, { id, payment, cents }: Refund): Promise<string> {
  return database.asOwner(async (sql) => {
    // Refunds of the same payment wait for each other.
    await sql.query('select from payments.charges where $1 in (intent, charge) for update', [payment]);
    const { rows } = await sql.query<{
      intent: string;
      refusal: string | null;
      rest: number;
      known: boolean;
    }>(
      `select intent, refusal, amount - coalesce((select sum(amount) from payments.refunds r where r.intent = c.intent), 0)::int
         as rest, exists (select from payments.refunds where id = $2) as known
       from payments.charges c where $1 in (intent, charge)`,
      [payment, id],
    );
    const paid = rows[0];
    if (!paid) throw new PaymentRefusal('The payment service doesn’t know this payment.');
    const reference = `re_${id}`;
    if (paid.known) return reference;
    if (paid.refusal) throw new PaymentRefusal(paid.refusal);
    if (cents > paid.rest) throw new PaymentRefusal('More than can still be refunded.');
    await sql.query('insert into payments.refunds values ($1, $2, $3)', [id, paid.intent, cents]);
    return reference;
  });
}
