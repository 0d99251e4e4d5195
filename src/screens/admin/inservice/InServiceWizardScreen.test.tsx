/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { changed } from '@/services/data/reads';
import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';

const next = () => fireEvent.press(screen.getByRole('button', { name: 'Next' }));
/**
 * Matches by the start of the label, as the rest of the sentence contains the document's title.
 */
const attestation = () => screen.findByRole('checkbox', { name: /^I attest/ });

/**
 * Must start on the first section, "Recognize It". Three presses lead through the named steps and
 * the fourth to the signing step, whose checkbox is returned.
 */
async function readToTheEnd() {
  for (const step of ['Give It', 'Stay With Them', 'Full Document']) {
    next();
    // Waits for the step to be drawn before the next press, so that no press acts on the old step.
    await screen.findByText(step);
  }
  next();
  return attestation();
}

test('a new version is read from its beginning before anybody signs it', async () => {
  await openScreen('maya@sentrova.test', 'InServiceWizard', { inserviceSlug: 'epinephrine' });
  await screen.findByText('Recognize It');
  fireEvent.press(await readToTheEnd());
  await waitFor(async () => expect(await attestation()).toBeChecked());

  const documents = backend.serviceClient().from('reference_inservices');
  await documents.update({ version: '3' }).eq('slug', 'epinephrine').throwOnError();
  // The update went through the backend's own client, so the app is told here that its data
  // changed.
  changed('inservices');
  await screen.findByText(/^There is a new version/);
  // The wizard has gone back from the signing step to the notice, which has no checkbox.
  expect(screen.queryByRole('checkbox')).toBeNull();
  next();
  await screen.findByText('Recognize It');
  expect(await readToTheEnd()).not.toBeChecked();
});
