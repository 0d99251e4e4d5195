/** @jest-environment ./src/testing/withBackend.ts */
import { screen } from '@testing-library/react-native';

import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';

test('nobody texts a number with an extension: it would be that of a stranger', async () => {
  const service = backend.serviceClient();
  const { data: project } = await service
    .from('projects')
    .select('id, source_session_id')
    .eq('project_number', 1044)
    .single()
    .throwOnError();
  await service
    .from('rs_sessions')
    .update({ contact_phone: '212-555-0148 ext. 12' })
    .eq('id', project.source_session_id)
    .throwOnError();
  await openScreen('marcus@sentrova.test', 'ProjectDetail', { projectId: project.id as string });
  // That of the other contact can be.
  await screen.findByRole('button', { name: 'Text (913) 555-0174' });
  expect(screen.getAllByRole('button', { name: /^Text / })).toHaveLength(1);
  screen.getByText('This number can’t be texted.');
});
