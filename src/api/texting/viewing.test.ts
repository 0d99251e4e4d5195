/** @jest-environment ./src/testing/withBackend.ts */
import { randomUuid } from '@/lib/randomUuid';
import { getOwnSession } from '@/services/supabaseData';
import { viewAs } from '@/services/viewedPerson';
import { backend, signIn } from '@/testing/backend';

import { impersonateUser } from '../impersonation';
import { listMyInserviceRecords, listReferenceInservices, submitProviderSignature } from '../inservices';
import { fetchAppNotifications, markAllNotificationsAsRead } from '../notifications/appNotifications';

import { smsChannels } from './channels';
import { sendSms } from './send';

test('an administrator who looks on as a medic sees nothing of their own, and writes nothing', async () => {
  jest.spyOn(console, 'error').mockImplementation();
  const service = backend.serviceClient();
  const ada = await signIn('ada@sentrova.test');
  const [document] = await listReferenceInservices();
  await submitProviderSignature(ada, {
    inserviceId: document!.id,
    version: document!.version,
    providerName: 'Ada',
    certificationLevel: 'EMT',
  });
  const notice = { user_id: ada, title: "Ada's own", category: 'admin', body: '' };
  await service.from('app_notifications').insert(notice).throwOnError();
  const { data: maya } = await service
    .from('chat_users')
    .select('id, bubble_user_id')
    .eq('first_name', 'Maya')
    .single()
    .throwOnError();
  const { access_token } = await getOwnSession();
  const { chatToken } = await impersonateUser(access_token, maya.bubble_user_id);
  expect((await smsChannels.load()).channels).not.toEqual([]);

  viewAs(chatToken);
  expect((await smsChannels.load()).channels).toEqual([]);
  expect(await listMyInserviceRecords()).toEqual([]);
  expect((await fetchAppNotifications()).filter(({ user_id }) => user_id !== maya.id)).toEqual([]);
  await expect(markAllNotificationsAsRead()).rejects.toMatchObject({ code: '42501' });
  const text = { to: '+12065550100', message: 'Hi', idempotencyKey: randomUuid() };
  await expect(sendSms(text)).rejects.toThrow(/as somebody else/);

  viewAs(null);
  expect((await fetchAppNotifications()).find(({ title }) => title === notice.title)).toMatchObject({
    read: false,
  });
});
