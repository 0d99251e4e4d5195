/** @jest-environment ./src/testing/withBackend.ts */
import { screen, waitFor } from '@testing-library/react-native';

import { formatDay } from '@/lib/time/days';
import { drafts } from '@/services/unsent/drafts';
import { backend } from '@/testing/backend';
import { inHours } from '@/testing/inHours';
import { loseAnswer } from '@/testing/lostAnswer';
import { openScreen } from '@/testing/openScreen';
import { pressOnceThere as press } from '@/testing/press';

const service = backend.serviceClient();
const countStored = async () => {
  const tables = ['interview_slots', 'interview_availability_requests'];
  return Promise.all(
    tables.map(async (table) => (await service.from(table).select().throwOnError()).data.length),
  );
};

test('a free time and its offer are sent once, also by whoever got no answer and left', async () => {
  const lea = { first_name: 'Lea', last_name: 'Ode', email: 'lea@apply.test' };
  const { data } = await service.from('candidates').insert(lea).select('id').single().throwOnError();
  const candidate = { candidateId: data.id, candidateName: 'Lea Ode', mode: 'request' } as const;
  // Marcus opens the screen, since Ruben has an interview that may overlap the new time.
  const open = () => openScreen('marcus@sentrova.test', 'RecruitmentRequestInterview', candidate);
  const addSlot = async () => {
    await press('+ Add a slot');
    await press('Add slot');
  };
  const [slots, offers] = await countStored();

  await open();
  loseAnswer('interview_slots', 3);
  await addSlot();
  await press('OK');
  screen.unmount();
  await open();
  await addSlot();
  await press("It's the same");
  const send = 'Send availability email (1)';
  loseAnswer('recruitment-request-interview', 3);
  await press(send);
  await press('OK');
  screen.unmount();
  await open();
  await press(send);
  await press("It's the same");

  await waitFor(() => expect(screen.queryByText('Request Availability')).toBeNull());
  expect(await countStored()).toEqual([slots! + 1, offers! + 1]);
});

test('a free time that somebody began to enter comes back only while it lies ahead', async () => {
  const candidate = { candidateId: 'lea', candidateName: 'Lea Ode', mode: 'request' } as const;
  await openScreen('ruben@sentrova.test', 'RecruitmentRequestInterview', candidate);
  const leave = async (hours: number) => {
    const slot = { startTime: inHours(hours), endTime: inHours(hours + 1) };
    await drafts.keep('new interview time', JSON.stringify(slot));
    await press('+ Add a slot');
  };
  await leave(-24);
  await waitFor(async () => expect(await drafts.read('new interview time')).toBeNull());
  expect(screen.getByRole('button', { name: 'Add slot' })).toBeEnabled();
  await press('Cancel');
  await leave(24 * 40);
  await screen.findByText(formatDay(inHours(24 * 40), 'Mon, Jan 5, 2026'));
});
