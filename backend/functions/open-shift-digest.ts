import type { FunctionCall } from '../server/functions/call';
import { oneByOne } from '../server/functions/oneByOne';
import { notify } from '../server/notify';

interface News {
  person: string;
  openings: number;
  first_summary: string;
}

export const everyMinute = true;

/** Tells people of new open shifts that they may work. */
export default async function openShiftDigest({ backend, asService }: FunctionCall) {
  const { rows } = await asService((sql) =>
    sql.query<News>('select * from scheduling.take_open_shift_news()'),
  );
  // People with the same news are notified together.
  const groups = new Map<string, News[]>();
  for (const news of rows) {
    const key = `${news.openings} ${news.first_summary}`;
    groups.set(key, [...(groups.get(key) ?? []), news]);
  }
  await oneByOne(groups.values(), async (group) => {
    const { openings, first_summary } = group[0]!;
    await notify(backend, {
      to: group.map(({ person }) => person),
      category: 'shift',
      title: openings === 1 ? 'New open shift' : `${openings} new open shifts`,
      body: openings === 1 ? first_summary : `The first: ${first_summary}`,
      data: { type: 'shift_digest' },
    });
  });
  return { told: rows.length };
}
