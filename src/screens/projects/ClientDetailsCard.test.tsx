/** @jest-environment ./src/testing/withBackend.ts */
import { screen } from '@testing-library/react-native';
import { Linking } from 'react-native';

import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';
import { press } from '@/testing/press';

test('a number is dialed as it is meant, and not texted if it has an extension or letters', async () => {
  const service = backend.serviceClient();
  const { data: project } = await service
    .from('projects')
    .select('id, source_session_id')
    .eq('project_number', 1044)
    .single()
    .throwOnError();
  await service
    .from('rs_sessions')
    .update({
      contact_phone: '212-555-0148 ext. 12',
      raw_bubble_data: { on_site_phone: '(+47) 922 34 567', billing_phone: '1-800-273-TALK' },
    })
    .eq('id', project.source_session_id)
    .throwOnError();
  await openScreen('marcus@sentrova.test', 'ProjectDetail', { projectId: project.id as string });
  // Only the on-site contact has a number that can be texted.
  await screen.findByRole('button', { name: 'Text (+47) 922 34 567' });
  expect(screen.getAllByRole('button', { name: /^Text / })).toHaveLength(1);
  expect(screen.getAllByText('This number can’t be texted.')).toHaveLength(2);

  const opened = jest.spyOn(Linking, 'openURL').mockResolvedValue(true);
  press(/ext\. 12$/);
  press(/TALK$/);
  press(/^(?!Text).*34 567$/);
  expect(opened.mock.calls.flat()).toEqual(['tel:2125550148', 'tel:18002738255', 'tel:+4792234567']);
});
