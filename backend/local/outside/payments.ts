import type { Transactions } from '../../server/functionBackend';
import { RefusedForGood } from '../../server/functions/call';
import type { PaidCheckout, Refund } from '../../server/outside/outside';

/** This payment service moves no money: it takes every payment, and remembers refunds. */

/** Pays once for each checkout, however often the form is sent. */
export async function pay(
  database: Transactions,
  { id, shipping, address }: Pick<PaidCheckout, 'id' | 'shipping' | 'address'>,
  cents: number,
): Promise<void> {
  await database.asOwner((sql) =>
    sql.query(
      `insert into payments.charges (intent, charge, amount, checkout, shipping, address)
       values ($1, $2, $3, $4, $5, $6) on conflict do nothing`,
      [`pi_${id}`, `ch_${id}`, cents, id, shipping, address],
    ),
  );
}

export async function findPayments(database: Transactions): Promise<PaidCheckout[]> {
  const { rows } = await database.asOwner((sql) =>
    sql.query<PaidCheckout>(
      `select checkout as id, intent, charge, shipping, address from payments.charges
       where checkout is not null and paid_at > now() - interval '1 week'`,
    ),
  );
  return rows;
}

export function refund(database: Transactions, { id, payment, cents }: Refund): Promise<string> {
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
    if (!paid) throw new RefusedForGood('The payment service doesn’t know this payment.');
    const reference = `re_${id}`;
    if (paid.known) return reference;
    if (paid.refusal) throw new RefusedForGood(paid.refusal);
    if (cents > paid.rest) throw new RefusedForGood('More than can still be refunded.');
    await sql.query('insert into payments.refunds values ($1, $2, $3)', [id, paid.intent, cents]);
    return reference;
  });
}
