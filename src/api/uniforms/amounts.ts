/** Orders that were paid in the app are stored in cents, older ones in dollars. */
export function orderAmountToCents(orderLegacyId: string | null, amount: number | string | null): number {
  const stored = Number(amount ?? 0);
  return Math.round(orderLegacyId?.startsWith('stripe_') ? stored : stored * 100);
}

/** 2500 cents are "$25.00". */
export const formatPrice = (cents: number): string => `$${(cents / 100).toFixed(2)}`;
