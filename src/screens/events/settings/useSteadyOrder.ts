import { useState } from 'react';

/** Rows stay where they are when one of them has changed; those that are new come first. */
export function useSteadyOrder<Item extends { id: string }>(items: readonly Item[]): Item[] {
  const [order, setOrder] = useState<readonly string[]>([]);
  const fresh = items.filter(({ id }) => !order.includes(id)).map(({ id }) => id);
  if (fresh.length > 0) setOrder([...fresh, ...order]);
  return [...items].sort((one, other) => order.indexOf(one.id) - order.indexOf(other.id));
}
