import { Firm } from './firm';

const OWEN_AND_MAYA = '7d000000-0000-4000-8000-000000000001';
const FIELD_OPS = '7d000000-0000-4000-8000-000000000003';

let firm: Firm;
beforeAll(async () => {
  firm = await Firm.open();
});
afterAll(() => firm.close());

test('nobody is told of a message that they are just reading', async () => {
  const owen = await firm.signedIn('owen@sentrova.test');
  const maya = await firm.signedIn('maya@sentrova.test');
  const idOf = `(select id from auth.users where email = $1)`;
  const write = async (text: string) => {
    const [message] = await firm.query<{ id: string }>(
      `insert into public.messages (thread_id, sender_id, text) values ($2, ${idOf}, $3) returning id`,
      ['owen@sentrova.test', OWEN_AND_MAYA, text],
    );
    return message!.id;
  };
  const tell = (messageId: string) =>
    owen.functions.invoke('send_push_notification', { body: { messageId } });
  const told = await write('Ready?');
  await tell(told);
  const read = await write('I am at the gate');

  await firm.meet<unknown>(
    `select from public.app_notifications where data ->> 'messageId' = '${told}' for update`,
    [
      () => maya.from('thread_members').update({ last_read_at: 'infinity' }).eq('thread_id', OWEN_AND_MAYA),
      () => tell(read),
    ],
  );
  const unread = await firm.query(
    `select body from public.app_notifications
     where user_id = ${idOf} and not read and data ->> 'messageId' in ($2, $3)`,
    ['maya@sentrova.test', told, read],
  );
  expect(unread).toEqual([]);
});

test('everybody may write at once in a group that others put away', async () => {
  await firm.query(
    `insert into public.thread_members (thread_id, user_id) select $1, id from public.chat_users where not disabled
     on conflict do nothing`,
    [FIELD_OPS],
  );
  await firm.query(`update public.thread_members set notification_pref = 'all' where thread_id = $1`, [
    FIELD_OPS,
  ]);
  const writers = await firm.query<{ id: string; email: string }>(
    `select id, email from auth.users join public.thread_members on user_id = id where thread_id = $1`,
    [FIELD_OPS],
  );
  const failures = await Promise.all(
    writers.map(async ({ id: sender_id, email }) => {
      const client = await firm.signedIn(email);
      const errors: unknown[] = [];
      for (let round = 0; round < 20; round++) {
        const id = crypto.randomUUID();
        const message = { id, thread_id: FIELD_OPS, sender_id, text: 'Here' };
        errors.push((await client.from('messages').insert(message)).error);
        errors.push(
          (await client.functions.invoke('send_push_notification', { body: { messageId: id } })).error,
        );
        const own = { thread_id: FIELD_OPS, user_id: sender_id };
        errors.push((await client.from('thread_members').update({ archived: true }).match(own)).error);
      }
      return errors.filter(Boolean);
    }),
  );
  expect(failures.flat()).toEqual([]);
});
