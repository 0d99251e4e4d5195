import { Firm } from './firm';

const OWEN_AND_MAYA = '7d000000-0000-4000-8000-000000000001';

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
