/** @jest-environment ./src/testing/withBackend.ts */
import { getDataClient } from '@/services/supabaseData';
import { backend, signIn } from '@/testing/backend';

import {
  getCompletionRecord,
  getInserviceDetail,
  inserviceShelf,
  outstandingOf,
  requestSupervisorSignoff,
  submitProviderSignature,
} from './inservices';

test('a supervisor signs what a provider has signed, which then stays, until there is a new version', async () => {
  const maya = await signIn('maya@sentrova.test');
  const outstanding = async () => outstandingOf(await inserviceShelf.load()).map(({ slug }) => slug);
  expect(await outstanding()).toEqual(['epinephrine', 'heat-illness']);
  const { inservice, sections } = (await getInserviceDetail('epinephrine'))!;
  expect(sections.map(({ sortOrder }) => sortOrder)).toEqual([1, 2, 3]);
  expect((await fetch(inservice.pdfUrl!)).headers.get('content-type')).toBe('application/pdf');

  const signature = { inserviceId: inservice.id, version: inservice.version, certificationLevel: 'EMT' };
  const sign = (user = maya) =>
    submitProviderSignature(user, {
      ...signature,
      providerName: 'Elena Brooks',
      signatureData: 'M 1 1 L 2 2',
    });
  const { id } = await sign();
  expect((await sign()).id).toBe(id);
  expect(await outstanding()).toEqual(['heat-illness']);

  await requestSupervisorSignoff(id);
  await requestSupervisorSignoff(id);
  // Users can't sign in their supervisor's place.
  const record = getDataClient().from('reference_inservice_completions');
  expect((await record.update({ supervisor_name: 'Me' }).eq('id', id)).error?.code).toBe('42501');
  await record.update({ status: 'fully_signed' }).eq('id', id);
  expect(await getCompletionRecord(id)).toMatchObject({
    status: 'awaiting_supervisor_signoff',
    providerName: 'Maya Torres',
    supervisorName: undefined,
  });

  const service = backend.serviceClient();
  const { data: signed } = await service
    .from('reference_inservice_supervisor_signoffs')
    .update({ status: 'signed', supervisor_name: 'Marcus Hale', signed_at: new Date().toISOString() })
    .eq('completion_id', id)
    .select()
    .throwOnError();
  expect(signed).toHaveLength(1);
  expect(await getCompletionRecord(id)).toMatchObject({
    status: 'fully_signed',
    supervisorName: 'Marcus Hale',
  });
  await expect(sign()).rejects.toMatchObject({ message: expect.stringContaining("can't be signed again") });

  await service
    .from('reference_inservices')
    .update({ version: '3' })
    .eq('slug', 'epinephrine')
    .throwOnError();
  expect(await outstanding()).toEqual(['epinephrine', 'heat-illness']);
  await expect(sign()).rejects.toMatchObject({ message: expect.stringContaining('newer version') });

  await signIn('owen@sentrova.test');
  expect(await getCompletionRecord(id)).toBeNull();
  Object.assign(signature, { version: '3' });
  await expect(sign(maya)).rejects.toMatchObject({ code: '42501' });
});
