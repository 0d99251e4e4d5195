/** @jest-environment ./src/testing/withBackend.ts */
import { waitFor } from '@testing-library/react-native';

import { routeNotification } from '@/api/notifications/routing';
import { formatPhoneNumber, normalizePhoneE164, phoneSearchCandidates, toE164 } from '@/lib/text/phoneNumber';
import { queries } from '@/services/data/reads';
import { navigationRef } from '@/services/navigation';
import { getDataClient } from '@/services/supabaseData';
import { backend, signIn } from '@/testing/backend';
import { loseAnswer } from '@/testing/lostAnswer';

import { fetchSmsChannels, PENDING_CHANNEL, smsChannels } from './channels';
import { labelContact, resolveContacts, updateUserPhone } from './contacts';
import { fetchConversations, smsConversations } from './conversations';
import { markMessagesRead, pendingTexts, smsThread } from './logs';
import {
  archiveSmsConversation,
  reassignConversation,
  resolveConversation,
  snoozeConversation,
  unresolveConversation,
  type Marked,
} from './marks';
import { sendSms, SmsNetworkError, SmsSendError, uploadSmsMedia } from './send';
import {
  allocateCode,
  renderShiftConfirmationBody,
  sendShiftConfirmationSms,
  shiftToConfirm,
} from './shiftConfirmation';

const GRACE = '+12125550103';
const HANA = '+12125550113';

afterEach(() => jest.restoreAllMocks());

const receivedBy = async (number: string) => {
  const address = `${backend.url}/local/phone?number=${encodeURIComponent(number)}`;
  const answer = await fetch(address, { headers: { apikey: backend.serviceKey } });
  return ((await answer.json()) as { text: string; isSent: boolean }[]).filter(({ isSent }) => !isSent);
};
const write = (from: string, text: string) =>
  fetch(`${backend.url}/local/phone`, {
    method: 'POST',
    headers: { apikey: backend.serviceKey },
    body: JSON.stringify({ from, text }),
  });
const threadOf = async (tag: string, phone: string) => (await smsThread(tag, phone).loadPage(null)).rows;

test.each([
  ['(212) 555-0101', '+12125550101', ['+12125550101', '2125550101'], '(212) 555-0101'],
  ['1-212-555-0101', '+12125550101', ['+12125550101', '2125550101'], '(212) 555-0101'],
  // Ten digits, and not from America.
  ['+49 30 123456', '+4930123456', ['+4930123456'], '+49 30 123456'],
  ['+44 (0)7700 900123', '+447700900123', ['+447700900123'], '+44 (0)7700 900123'],
  ['(+47) 922 34 567', '+4792234567', ['+4792234567'], '(+47) 922 34 567'],
  ['212-555-0148 ext. 12', null, [], '212-555-0148 ext. 12'],
  ['+1 212-555-0148 x12', null, [], '+1 212-555-0148 x12'],
  ['+1234567', null, [], '+1234567'],
  ['12345', null, [], '12345'],
  ['', null, [], ''],
])('the number %j', (number, whole, candidates, shown) => {
  expect(normalizePhoneE164(number)).toBe(whole);
  expect(phoneSearchCandidates(number)).toEqual(candidates);
  expect(formatPhoneNumber(number)).toBe(shown);
  if (whole) expect(toE164(number)).toBe(whole);
});

test('a conversation tells what was done with it, and counts what this person has not read', async () => {
  const userId = await signIn('dario@sentrova.test');
  const grace = async () =>
    (await fetchConversations('ops')).find(({ phoneNumber }) => phoneNumber === GRACE)!;
  expect(await grace()).toMatchObject({
    contact: { displayName: 'Grace Lin', isInternal: true, supersededByPhone: null },
    // Only the text router has answered, so Grace still waits.
    hasUnreplied: true,
    unreadCount: 1,
    direction: 'inbound',
  });
  const before = (await fetchSmsChannels()).channels.find(({ tag }) => tag === 'ops')!;

  const [, text] = await threadOf('ops', GRACE);
  await markMessagesRead(userId, [text!.id]);
  await markMessagesRead(userId, [text!.id]);
  const marked = { channelTag: 'ops', phoneNumber: GRACE, userId };
  loseAnswer('sms_conversation_resolved');
  await resolveConversation(marked);
  expect(await grace()).toMatchObject({
    unreadCount: 0,
    hasUnreplied: false,
    resolvedAt: expect.any(String),
  });
  const after = (await fetchSmsChannels()).channels.find(({ tag }) => tag === 'ops')!;
  expect(after.unresolvedCount).toBe(before.unresolvedCount - 1);

  await unresolveConversation(marked);
  await snoozeConversation(marked, 72);
  expect(
    (await fetchConversations('ops', { filter: 'snoozed' })).map(({ phoneNumber }) => phoneNumber),
  ).toEqual([GRACE]);
  const lines = (await threadOf('ops', GRACE)).filter(({ direction }) => direction === 'system');
  expect(lines.map(({ body }) => body)).toEqual([
    'Dario Petrov snoozed this conversation for 3 days',
    'Dario Petrov marked this conversation as unresolved',
    expect.stringMatching(/^Dario Petrov marked this conversation as resolved · \w+ \d+, \d\d:\d\d$/),
  ]);
  expect((await threadOf('ops', GRACE)).at(-1)!.readers).toMatchObject([{ displayName: 'Dario Petrov' }]);
});

test('who has read a text sees so in the lists, and the conversation with all its pages stays', async () => {
  const userId = await signIn('dario@sentrova.test');
  const [text] = await threadOf('ops', GRACE);
  const reads = [smsConversations('ops'), smsChannels, smsThread('ops', GRACE)];
  for (const { name } of reads) queries.setQueryData(name, null);
  await markMessagesRead(userId, [text!.id]);
  expect(reads.map(({ name }) => queries.getQueryState(name)!.isInvalidated)).toEqual([true, true, false]);
});

test.each([
  ['resolved', resolveConversation],
  ['snoozed', (marked: Marked) => snoozeConversation(marked, 4)],
  ['archived', archiveSmsConversation],
])('a text that nobody has seen yet is not %s with the others', async (_done, putAway) => {
  const userId = await signIn('dario@sentrova.test');
  const look = async (): Promise<Marked | undefined> => {
    const open = await fetchConversations('ops', { filter: 'unresolved' });
    const seenAt = open.find(({ phoneNumber }) => phoneNumber === GRACE)?.lastMessageAt;
    return seenAt ? { channelTag: 'ops', phoneNumber: GRACE, userId, seenAt } : undefined;
  };
  await write(GRACE, 'I am still ill');
  const before = await look();
  await write(GRACE, 'Who has the keys?');
  await expect(putAway(before!)).rejects.toThrow('They have sent another text.');
  const after = await look();
  await putAway(after!);
  expect(await look()).toBeUndefined();
  await write(GRACE, 'Hello?');
  expect(await look()).toBeDefined();
});

test('search finds names, numbers as people write them, and words', async () => {
  await signIn('dario@sentrova.test');
  const find = async (search: string) =>
    (await fetchConversations('ops', { search })).map((one) => one.phoneNumber);
  expect(await find('grace')).toEqual([GRACE]);
  expect(await find('(212) 555-0103')).toEqual([GRACE]);
  expect(await find(' Quiet place ')).toEqual([]);
  expect(await find('north entrance')).toEqual(['+19175550144']);
  expect(await find('%')).toEqual([]);
});

test('a text whose answer is lost may be sent again, and a refusal says why', async () => {
  await signIn('dario@sentrova.test');
  const text = {
    to: GRACE,
    message: 'Get well soon',
    channelTag: 'ops',
    idempotencyKey: crypto.randomUUID(),
  };
  loseAnswer('twilio-sms');
  await expect(sendSms(text)).rejects.toThrow(SmsNetworkError);
  await sendSms(text);
  expect((await receivedBy(GRACE)).filter((one) => one.text === 'Get well soon')).toHaveLength(1);
  // The telephone service didn't answer the server.
  await backend.fault({ kind: 'fail', path: 'twilio-sms', status: 503, body: { error: 'No answer.' } });
  await expect(sendSms({ ...text, idempotencyKey: crypto.randomUUID() })).rejects.toThrow(SmsNetworkError);
  const refused = sendSms({ ...text, channelTag: 'sch', idempotencyKey: crypto.randomUUID() });
  await expect(refused).rejects.toThrow(SmsSendError);
});

test('numbers get names, and those of staff follow them', async () => {
  const userId = await signIn('dario@sentrova.test');
  await labelContact('(646) 555-0177', 'Night porter', userId);
  await expect(labelContact(GRACE, 'Somebody', userId)).rejects.toThrow();
  const named = await resolveContacts(['+16465550177', GRACE, '+19995550000']);
  expect([...named.values()].map(({ displayName }) => displayName).sort()).toEqual([
    'Grace Lin',
    'Night porter',
  ]);

  await signIn('grace@sentrova.test');
  await updateUserPhone('+12125550193', true);
  await signIn('dario@sentrova.test');
  const both = await resolveContacts([GRACE, '+12125550193']);
  expect(both.get(GRACE)).toMatchObject({ displayName: 'Grace Lin', supersededByPhone: '+12125550193' });
  expect(both.get('+12125550193')).toMatchObject({ displayName: 'Grace Lin', supersededByPhone: null });

  const rename = (full_name: string) =>
    backend.serviceClient().from('users').update({ full_name }).eq('first_name', 'Grace').throwOnError();
  await rename('Grace Cho');
  const renamed = await resolveContacts([GRACE, '+12125550193']);
  expect([...renamed.values()].map(({ displayName }) => displayName)).toEqual(['Grace Cho', 'Grace Cho']);
  await rename('Grace Lin');

  // Somebody else has Grace's old number now.
  await labelContact(GRACE, 'Night nurse', userId);
  await expect(labelContact('+12125550193', 'Somebody', userId)).rejects.toThrow();
  expect((await resolveContacts([GRACE])).get(GRACE)).toMatchObject({
    displayName: 'Night nurse',
    isInternal: false,
    bubbleUserId: null,
    chatUserId: null,
    supersededByPhone: null,
  });
});

test('a request to confirm goes out once, with a code that is known before', async () => {
  const id = await signIn('sofia@sentrova.test');
  const { data: hana } = await getDataClient()
    .from('chat_users')
    .select('bubble_user_id')
    .eq('phone_e164', HANA)
    .single();
  const read = shiftToConfirm(hana!.bubble_user_id!, HANA);
  const shift = (await read.load())!;
  expect(shift).toMatchObject({ isAsked: false, providerId: hana!.bubble_user_id });
  const request = {
    phone: HANA,
    channelTag: 'sch',
    shift,
    firstName: 'Hana',
    sender: { id, firstName: 'Sofia' },
  };

  loseAnswer('twilio-sms', 3);
  await expect(sendShiftConfirmationSms(request)).rejects.toThrow(SmsNetworkError);
  expect((await read.load())!.isAsked).toBe(false);
  await sendShiftConfirmationSms(request);
  expect((await read.load())!.isAsked).toBe(true);
  await expect(sendShiftConfirmationSms(request)).rejects.toThrow('A colleague has already asked them.');
  const texts = await receivedBy(HANA);
  expect(texts).toEqual([
    expect.objectContaining({
      text: expect.stringMatching(
        /^Hi Hana, this is Sofia from Halvoric\..* Reply \d{3} to confirm, or open Sentrova\.$/,
      ),
    }),
  ]);

  // After the shift was moved, another text must tell that, even if nobody knows whether the last one went out.
  const service = backend.serviceClient();
  const move = async (minutes: number) => {
    const start = new Date(Date.parse(shift.startDate) - minutes * 60_000).toISOString();
    await service
      .from('shifts')
      .update({ shift_start_date: start })
      .eq('bubble_id', shift.shiftId)
      .throwOnError();
    return { ...request, shift: (await read.load())! };
  };
  const moved = await move(10);
  loseAnswer('twilio-sms', 3);
  await expect(sendShiftConfirmationSms(moved)).rejects.toThrow(SmsNetworkError);
  await sendShiftConfirmationSms(await move(20));
  expect(await receivedBy(HANA)).toHaveLength(3);
  expect((await read.load())!.isAsked).toBe(true);

  // The same goes for a shift that was taken from the provider and given back: its first code is no longer valid.
  const givenBack = await move(30);
  loseAnswer('twilio-sms', 3);
  await expect(sendShiftConfirmationSms(givenBack)).rejects.toThrow(SmsNetworkError);
  const { data: first } = await service
    .from('sms_shift_confirmations')
    .select('id')
    .eq('status', 'pending')
    .eq('shift_bubble_id', shift.shiftId)
    .single()
    .throwOnError();
  for (const provider of [null, shift.providerId]) {
    const change = { provider, status: provider ? 'Assigned' : 'Open' };
    await service.from('shifts').update(change).eq('bubble_id', shift.shiftId).throwOnError();
  }
  const again = { to: HANA, message: 'Reply 100', channelTag: 'sch', idempotencyKey: first.id };
  await expect(sendSms(again)).rejects.toThrow('Please ask again');
  await sendShiftConfirmationSms(givenBack);
  expect(await receivedBy(HANA)).toHaveLength(5);
  expect((await read.load())!.isAsked).toBe(true);

  // The telephone service reports later that the text didn't arrive.
  const logs = service.from('communication_logs');
  await logs.update({ status: 'undelivered' }).eq('phone', HANA).throwOnError();
  expect((await read.load())!.isAsked).toBe(false);
  await sendShiftConfirmationSms(givenBack);
  expect(await receivedBy(HANA)).toHaveLength(6);
});

test('the request names the day where the shift is, and its code is free', () => {
  const shift = {
    eventName: 'Autumn Fair',
    venueName: '',
    startDate: '2025-03-16T03:30:00Z',
    timeZone: 'America/New_York',
  };
  expect(renderShiftConfirmationBody({ firstName: 'Hana', senderName: 'Sofia', shift, code: '512' })).toBe(
    'Hi Hana, this is Sofia from Halvoric. Please confirm your shift for Autumn Fair on Sat, 3/15/25, 23:30 EDT. Reply 512 to confirm, or open Sentrova.',
  );
  const all = Array.from({ length: 900 }, (_, place) => String(100 + place));
  expect(allocateCode(new Set(all.slice(0, 899)))).toBe('999');
  expect(() => allocateCode(new Set(all))).toThrow('exhausted');
});

test('pictures lie where the telephone service fetches them', async () => {
  await signIn('dario@sentrova.test');
  const uri = 'data:image/png;base64,iVBORw0KGgo=';
  const sent = await uploadSmsMedia(uri, 'image/png').catch((error: unknown) => error);
  expect(sent).toMatchObject({ url: expect.stringMatching(/public\/sms-media\/outbound\/\d+_\w{6}\.png$/) });
});

test('a notice of a text that no team had claimed opens where the text is now', async () => {
  await signIn('ada@sentrova.test');
  await write('+12125550178', 'I lost my badge');
  const { id } = (await pendingTexts.load()).find(({ body }) => body === 'I lost my badge')!;
  jest.spyOn(navigationRef, 'isReady').mockReturnValue(true);
  jest.spyOn(navigationRef, 'getRootState').mockReturnValue(undefined as never);
  const open = jest.spyOn(navigationRef, 'dispatch').mockReturnValue();
  const opened = async () => {
    routeNotification({
      type: 'sms_inbound',
      channelTag: 'pending',
      fromNumber: '+12125550178',
      messageId: id,
    });
    await waitFor(() => expect(open).toHaveBeenCalledTimes(1));
    const [action] = open.mock.calls.pop()!;
    return (action as { payload: object }).payload;
  };
  expect(await opened()).toMatchObject({ name: 'SmsInbox', params: { showsPending: true } });
  await reassignConversation('ops', '+12125550178', PENDING_CHANNEL, id);
  expect(await opened()).toMatchObject({
    name: 'SmsThread',
    params: { channelTag: 'ops', phoneNumber: '+12125550178' },
  });
});
