/** @jest-environment ./src/testing/withBackend.ts */
import { screen } from '@testing-library/react-native';

import { createFieldChart } from '@/api/crew/fieldChart';
import type { ActiveIncident } from '@/api/dispatch/activeIncident';
import { backend, signIn } from '@/testing/backend';
import { MAYA } from '@/testing/people';
import { renderInApp } from '@/testing/render';
import { setShifts } from '@/testing/shifts';

import { PatientTransferScreen } from './PatientTransferScreen';

test('a code goes once a colleague has asked to delete its chart', async () => {
  await signIn('maya@sentrova.test');
  await setShifts({ bubble_id: 'worked', at: -1, provider: MAYA });
  const call = { eventId: 'fair', incidentId: 'call', unitIdSearchable: 'CART 9' };
  const chart = await createFieldChart({ ...call, userId: MAYA });
  const incident = { id: 'call', eventId: 'fair', incidentNum: 7 } as ActiveIncident;
  await renderInApp(
    <PatientTransferScreen incident={incident} chart={chart} unitIdSearchable="CART 9" onClose={() => {}} />,
  );
  await screen.findByLabelText('Patient transfer code');
  const service = backend.serviceClient();
  await service.from('charts').update({ deletion_status: 'pending' }).eq('id', chart.id).throwOnError();
  await screen.findByText('This chart is to be deleted', {}, { timeout: 5000 });
  expect(screen.queryByLabelText('Patient transfer code')).toBeNull();
});
