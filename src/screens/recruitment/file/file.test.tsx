/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen } from '@testing-library/react-native';
import { Linking } from 'react-native';

import { forgetReads } from '@/services/data/reads';
import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';
import { press } from '@/testing/press';

const RUBEN = 'ruben@sentrova.test';

// Otherwise the candidate as the test before has read them would show first.
beforeEach(forgetReads);

/** Changes Naomi, whose interview is tomorrow. */
async function naomi(changes: object): Promise<string> {
  const candidates = backend.serviceClient().from('candidates');
  const { data } = await candidates
    .update(changes)
    .eq('first_name', 'Naomi')
    .select('id')
    .single()
    .throwOnError();
  return data.id as string;
}

test('a no-show before the interview’s time says that the applicant isn’t told', async () => {
  const early =
    "The interview hasn't started yet, and Naomi Clarke won't be notified. To call it off, cancel it instead.";
  await openScreen(RUBEN, 'RecruitmentInterviews');
  fireEvent.press(await screen.findByRole('button', { name: "Felix Arden didn't come" }));
  await screen.findByText('Mark as no-show?');
  expect(screen.queryByText(/hasn't started/)).toBeNull();
  press('Cancel');
  fireEvent.press(await screen.findByRole('button', { name: "Naomi Clarke didn't come" }));
  await screen.findByText(early);
  press('Keep it');

  const candidateId = await naomi({ first_name: 'Naomi' });
  await openScreen(RUBEN, 'RecruitmentCandidateDetail', { candidateId });
  fireEvent.press(await screen.findByRole('button', { name: 'No-show' }));
  await screen.findByText(early);
});

test('an interview without a link is a call', async () => {
  const candidateId = await naomi({ phone: '212.555.0142' });
  const interviews = backend.serviceClient().from('interviews');
  await interviews.update({ google_meet_url: null }).eq('candidate_id', candidateId).throwOnError();
  const opened = jest.spyOn(Linking, 'openURL').mockResolvedValue(true);
  await openScreen(RUBEN, 'RecruitmentInterviews');
  fireEvent.press(await screen.findByRole('link', { name: 'Call (212) 555-0142' }));
  expect(opened).toHaveBeenCalledWith('tel:+12125550142');
});

test('who can’t be reached by mail is to be called', async () => {
  const candidateId = await naomi({ email: ' ' });
  await openScreen(RUBEN, 'RecruitmentCandidateDetail', { candidateId });
  fireEvent.press(await screen.findByRole('button', { name: 'Cancel interview' }));
  await screen.findByText('There is no email address: please call them.');
});

test('whoever is rejected by their status hears that their interview is off', async () => {
  const email = 'naomi@apply.test';
  const candidateId = await naomi({ email });
  await openScreen(RUBEN, 'RecruitmentCandidateDetail', { candidateId });
  fireEvent.press(await screen.findByRole('button', { name: /Change$/ }));
  fireEvent.press(await screen.findByRole('radio', { name: 'Rejected' }));
  await screen.findByText('Rejected — no rejection email sent');
  const answer = await fetch(`${backend.url}/local/mail`, { headers: { apikey: backend.serviceKey } });
  const mails = (await answer.json()) as { to: string; subject: string }[];
  expect(mails.filter(({ to }) => to === email)).toMatchObject([{ subject: 'Your interview was cancelled' }]);

  // Without an e-mail address, the candidate doesn't hear of it, so the recruiter has to call.
  await naomi({ email: null });
  await openScreen(RUBEN, 'RecruitmentCandidateDetail', { candidateId });
  await screen.findByText(/interview was cancelled.+please call them/);
});
