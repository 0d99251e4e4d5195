/** @jest-environment node */
import { startTestBackend, type TestBackend } from '../testing';

const PICTURE = 'data:image/png;base64,eA==';
const ANSWER = {
  name: 'Maria Ortiz',
  relationship: 'Parent',
  treatment: 'yes',
  transport: 'no',
  custody: 'Her aunt',
  signature: PICTURE,
};

let backend: TestBackend;
let chartId: string;

beforeAll(async () => {
  backend = await startTestBackend();
  const { data } = await backend
    .serviceClient()
    .from('charts')
    .update({ patient_first_name: '<script>Lena' })
    .eq('patient_record', 'Lena Ortiz')
    .select()
    .single()
    .throwOnError();
  chartId = data.id;
});
afterAll(() => backend.stop());

const requests = () => backend.serviceClient().from('guardian_authorizations');

async function ask(fields: object = {}) {
  const { data } = await requests()
    .insert({ chart_id: chartId, ...fields })
    .select()
    .single()
    .throwOnError();
  const link = `${backend.url}/guardian-auth?token=${data.sms_link_token}`;
  const read = async () => (await fetch(link)).text();
  const send = async (answer: object) => {
    const response = await fetch(link, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify(answer),
    });
    return { status: response.status, text: await response.text() };
  };
  const stored = async () => (await requests().select().eq('id', data.id).single().throwOnError()).data;
  return { read, send, stored };
}

test('a guardian answers once, with a photo of their ID, and only completely', async () => {
  const { read, send, stored } = await ask();
  const page = await read();
  expect(page).toContain('script&#62;Lena');
  expect(page).not.toContain('<script>Lena');

  for (const fault of [
    { treatment: 'maybe' },
    { custody: '' },
    { signature: 'https://elsewhere.example/x.png' },
  ]) {
    expect(await send({ ...ANSWER, ...fault })).toMatchObject({ status: 400 });
  }
  expect(await stored()).toMatchObject({ status: 'pending' });

  const { text } = await send({ ...ANSWER, photo: PICTURE });
  expect(text).toContain('Thank you');
  // A guardian who got no answer sends theirs again. A changed one doesn't count.
  expect((await send({ ...ANSWER, custody: ' Her aunt\n' })).text).toContain('Thank you');
  for (const change of [{ treatment: 'no' }, { transport: 'yes' }, { custody: 'Her uncle' }]) {
    expect((await send({ ...ANSWER, ...change })).text).toContain('This answer doesn’t count');
  }
  const answered = await stored();
  expect(answered).toMatchObject({
    status: 'completed',
    authorize_treatment: true,
    custody_contact: 'Her aunt',
  });
  const photo = await backend
    .serviceClient()
    .storage.from('guardian-id-uploads')
    .download(answered.id_attachment_url);
  expect(photo.data?.size).toBe(1);
});

test('what a guardian sends after the crew has entered an answer counts only if it is the same', async () => {
  const { send } = await ask({
    status: 'completed',
    completion_method: 'verbal',
    authorize_treatment: true,
    authorize_transport: false,
    custody_contact: 'Her uncle — Notes: He waits at the gate',
  });
  const { text } = await send(ANSWER);
  expect(text).toContain('This answer doesn’t count');
  expect(text).not.toContain('Notes');

  const allowed = await ask({
    status: 'completed',
    completion_method: 'verbal',
    authorize_treatment: true,
    authorize_transport: true,
    custody_contact: 'Notes: Her father was driving',
  });
  expect((await allowed.send({ ...ANSWER, transport: 'yes', custody: '' })).text).toContain('Thank you');
});

test('a link that answers no more says why, and names no patient', async () => {
  const cases = [
    [{ status: 'withdrawn' }, 'withdrawn'],
    [{ status: 'expired' }, 'expired'],
    [{ token_expires_at: '2026-01-01T00:00:00Z' }, 'expired'],
  ] as const;
  for (const [fields, reason] of cases) {
    const { read, send, stored } = await ask(fields);
    const page = await read();
    expect(page).toContain(reason);
    expect(page).not.toContain('Lena');
    expect((await send(ANSWER)).text).toContain(reason);
    expect(await stored()).toMatchObject({ completed_at: null });
  }
  expect(await (await fetch(`${backend.url}/guardian-auth`)).text()).toContain('This link doesn&#39;t work');
});

test('a late answer counts, also when somebody has gone on without it', async () => {
  const { send, stored } = await ask();
  await requests()
    .insert({ chart_id: chartId, status: 'waived', waiver_reason: 'Unreachable' })
    .throwOnError();
  await send({ ...ANSWER, treatment: 'no' });
  const { data: newest } = await requests()
    .select()
    .eq('chart_id', chartId)
    .order('created_at', { ascending: false })
    .limit(1)
    .single();
  expect(newest).toEqual(await stored());
});

test('of two answers at once one counts, with the photo that came with it', async () => {
  const { send, stored } = await ask();
  const photos = ['QUFB', 'QkJC'];
  await Promise.all(
    photos.map((photo, index) =>
      send({ ...ANSWER, name: `Guardian ${index}`, photo: `data:image/png;base64,${photo}` }),
    ),
  );
  const answered = await stored();
  const files = backend.serviceClient().storage.from('guardian-id-uploads');
  const kept = await files.download(answered.id_attachment_url);
  expect(`${answered.guardian_name} ${await kept.data?.text()}`).toMatch(/^Guardian (0 AAA|1 BBB)$/);
  expect((await files.list(answered.id)).data).toHaveLength(1);
});
