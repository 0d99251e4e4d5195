import type { FunctionCall } from '../server/functions/call';
import { oneByOne } from '../server/functions/oneByOne';
import { notify } from '../server/notify';

interface EndingTraining {
  person: string;
  type: string;
  state: string | null;
  is_last_day: boolean;
}

export const everyMinute = true;

/** Reminds people of their certificates and licenses that are about to expire. */
export default async function trainingReminders({ backend, asService }: FunctionCall) {
  const { rows } = await asService((sql) =>
    sql.query<EndingTraining>('select * from staff.take_ending_trainings()'),
  );
  await oneByOne(rows, ({ person, type, state, is_last_day }) =>
    notify(backend, {
      to: [person],
      category: 'certification',
      title: `Certification expires ${is_last_day ? 'today' : 'in 30 days'}`,
      body: `${[type, state].filter(Boolean).join(', ')}. Add your new card as soon as you have it.`,
      data: { type: 'certification' },
    }),
  );
  return { told: rows.length };
}
