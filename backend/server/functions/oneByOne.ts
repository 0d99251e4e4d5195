/** Does the work for each item, one after the other. A failure is logged, and ends only the work for its own item. */
export async function oneByOne<Item>(
  items: Iterable<Item>,
  work: (item: Item) => Promise<unknown>,
): Promise<void> {
  for (const item of items) {
    try {
      await work(item);
    } catch (error) {
      console.error('The work for one item has failed:', error);
    }
  }
}
