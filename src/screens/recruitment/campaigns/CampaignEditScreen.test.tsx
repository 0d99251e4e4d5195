/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen } from '@testing-library/react-native';

import { fetchCampaigns } from '@/api/recruitment/campaigns';
import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';

// Covers the order of events that matters: open the editor, type, lose the record, then save.
test('a posting that somebody has deleted is not found, but what was typed into it can still be copied', async () => {
  await openScreen('elena@sentrova.test', 'RecruitmentHub', undefined);
  const [campaign] = await fetchCampaigns(['Accepting']);
  screen.unmount();
  await openScreen('elena@sentrova.test', 'RecruitmentCampaignEdit', { campaign: campaign! });
  const title = await screen.findByLabelText('Title');
  fireEvent.changeText(title, 'Night medics');
  // Deletes the row directly in the backend, so the open editor learns of it only when it saves.
  await backend.serviceClient().from('campaigns').delete().eq('id', campaign!.id).throwOnError();
  fireEvent.press(screen.getByRole('button', { name: 'Save' }));
  expect(await screen.findByText(/^This was deleted/)).toBeOnTheScreen();
  expect(title.props.value).toBe('Night medics');
  // Typing the old title again leaves no change to keep, so the form gives way to the page for a
  // missing campaign.
  fireEvent.changeText(title, campaign!.title);
  expect(await screen.findByText('Campaign not found.')).toBeOnTheScreen();
});
