/** What it costs to ship an order. */
export const SHIPPING_CENTS = 795;
