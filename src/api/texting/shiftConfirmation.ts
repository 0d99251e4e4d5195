import type { AccountId, LegacyUserId } from '@/lib/ids';
import { randomUuid } from '@/lib/randomUuid';
import { normalizePhoneE164, phoneSearchCandidates } from '@/lib/text/phoneNumber';
import { formatDay } from '@/lib/time/days';
import { formatTime24WithTz } from '@/lib/time/time24';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { changed, queries, type Read } from '@/services/data/reads';
import { newRecordIds } from '@/services/unsent/newRecordIds';
import { serverNow } from '@/services/serverClock';
import { getDataClient } from '@/services/supabaseData';

import { eventFacts } from '../events/facts';

import { TEXTS } from './channels';
import { sendSms, SmsNetworkError } from './send';

/** The next shift that a provider hasn't confirmed. */
export interface UnconfirmedShift {
  shiftId: string;
  providerId: LegacyUserId;
  eventName: string;
  venueName: string;
  shiftType: string;
  startDate: string;
  endDate: string;
  timeZone: string | null;
  /** Whether the provider was already asked by text. */
  isAsked: boolean;
}

const DAY_MS = 86_400_000;
const CODES = 900;
const FIRST_CODE = 100;
const TAKEN = '23505';

/** Null when there is nothing to confirm within a day. */
export const shiftToConfirm = (providerId: LegacyUserId, phone: string): Read<UnconfirmedShift | null> => ({
  name: [TEXTS, 'toConfirm', providerId, phone],
  follows: [
    { table: 'shifts', filter: `provider=eq.${providerId}` },
    // A request whose text fails is withdrawn.
    { table: 'communication_logs', filter: `to_number=eq.${phone}` },
  ],
  isToldInPart: true,
  load: () => getUpcomingUnconfirmedShift(providerId, phone),
});

async function getUpcomingUnconfirmedShift(
  providerId: LegacyUserId,
  phone: string,
): Promise<UnconfirmedShift | null> {
  const now = Date.parse(serverNow());
  const { data } = await getDataClient()
    .from('shifts')
    .select('bubble_id, event, type, shift_start_date, shift_end_date')
    .eq('provider', providerId)
    .eq('status', 'Assigned')
    .is('confirmation', null)
    .gte('shift_start_date', new Date(now).toISOString())
    .lte('shift_start_date', new Date(now + DAY_MS).toISOString())
    .order('shift_start_date')
    .limit(1)
    .throwOnError();
  const shift = data[0];
  if (!shift) return null;
  const [events, isAsked] = await Promise.all([
    eventFacts([shift.event]),
    hasExistingConfirmationRequest(shift.bubble_id, phone),
  ]);
  const event = events.get(shift.event);
  return {
    shiftId: shift.bubble_id,
    providerId,
    eventName: event?.eventName ?? 'Unknown Event',
    venueName: event?.venueName ?? '',
    shiftType: shift.type ?? '',
    startDate: shift.shift_start_date!,
    endDate: shift.shift_end_date ?? '',
    timeZone: event?.timeZone ?? null,
    isAsked,
  };
}

const keyFor = (shiftId: string, phone: string) => `confirm_${shiftId}_${phone}`;

const pendingRequests = (phone: string) =>
  getDataClient()
    .from('sms_shift_confirmations')
    .select('id, confirmation_code')
    .in('phone_number', phoneSearchCandidates(phone))
    .eq('status', 'pending');

/** Whether the provider was asked already. A request doesn't count if its text may not have gone out. */
export async function hasExistingConfirmationRequest(shiftId: string, phone: string): Promise<boolean> {
  const [{ data }, unsure] = await Promise.all([
    pendingRequests(phone).eq('shift_bubble_id', shiftId).limit(1).throwOnError(),
    newRecordIds.find(keyFor(shiftId, phone)),
  ]);
  return data.some(({ id }) => id !== unsure?.id);
}

interface RequestWords {
  firstName: string;
  senderName: string;
  shift: Pick<UnconfirmedShift, 'eventName' | 'venueName' | 'startDate' | 'timeZone'>;
  code: string;
}

export function renderShiftConfirmationBody({ firstName, senderName, shift, code }: RequestWords): string {
  const place = shift.venueName && ` at ${shift.venueName}`;
  const day = formatDay(shift.startDate, 'Mon, 1/5/26', shift.timeZone);
  const time = formatTime24WithTz(shift.startDate, shift.timeZone);
  return (
    `Hi ${firstName}, this is ${senderName} from Halvoric. ` +
    `Please confirm your shift for ${shift.eventName}${place} on ${day}, ${time}. ` +
    `Reply ${code} to confirm, or open Sentrova.`
  );
}

/** Three digits that no other open request to the same phone has. */
export function allocateCode(taken: ReadonlySet<string>): string {
  const free = Array.from({ length: CODES }, (_, place) => String(FIRST_CODE + place)).filter(
    (code) => !taken.has(code),
  );
  const code = free[Math.floor(Math.random() * free.length)];
  if (!code) throw new Error('Could not allocate a unique 3-digit confirmation code — namespace exhausted');
  return code;
}

export interface ConfirmationRequest {
  phone: string;
  channelTag: string;
  shift: UnconfirmedShift;
  firstName: string;
  sender: { id: AccountId; firstName: string };
}

/**
 * Asks a provider by text to confirm their shift. The code is stored before the text is sent, so that any answer finds it.
 * Pressing again after a lost answer sends the same text, which goes out once, as long as its code counts.
 */
export async function sendShiftConfirmationSms(request: ConfirmationRequest): Promise<void> {
  const { shift, channelTag } = request;
  const phone = normalizePhoneE164(request.phone);
  if (!phone) throw new Error(`Unrecognizable phone number: "${request.phone}"`);
  const key = keyFor(shift.shiftId, request.phone);
  const last = await newRecordIds.find(key);
  const id = last && !(await isOver(last.id)) ? last.id : randomUuid();
  await newRecordIds.keep(key, { id });
  const message = (await findStored(id)) ?? (await store(id, phone, request));
  try {
    await sendAgainIfLost(() => sendSms({ to: phone, message, channelTag, idempotencyKey: id }));
  } catch (error) {
    if (error instanceof SmsNetworkError) throw error;
    // The text didn't go out, so nobody knows the code.
    await getDataClient().from('sms_shift_confirmations').update({ status: 'cancelled' }).eq('id', id);
    await newRecordIds.hasArrived(key);
    throw error;
  }
  await newRecordIds.hasArrived(key);
  // Until the shift has loaded again, nobody is invited to ask again.
  const { name } = shiftToConfirm(shift.providerId, request.phone);
  queries.setQueryData<UnconfirmedShift | null>(name, (known) => known && { ...known, isAsked: true });
  changed(TEXTS);
}

/** Whether the request was answered, or withdrawn because the shift was moved or went to somebody else. */
async function isOver(id: string): Promise<boolean> {
  const { data } = await getDataClient()
    .from('sms_shift_confirmations')
    .select('id')
    .eq('id', id)
    .neq('status', 'pending')
    .throwOnError();
  return data.length > 0;
}

/** The text that an earlier attempt has stored. */
async function findStored(id: string): Promise<string | null> {
  const { data } = await getDataClient()
    .from('sms_shift_confirmations')
    .select('message_sent')
    .eq('id', id)
    .maybeSingle()
    .throwOnError();
  return data?.message_sent ?? null;
}

async function store(id: string, phone: string, request: ConfirmationRequest): Promise<string> {
  const { shift, firstName, sender } = request;
  const { data: open } = await pendingRequests(phone).throwOnError();
  const code = allocateCode(new Set(open.map(({ confirmation_code }) => confirmation_code ?? '')));
  const message = renderShiftConfirmationBody({ firstName, senderName: sender.firstName, shift, code });
  const { error } = await getDataClient()
    .from('sms_shift_confirmations')
    .insert({
      id,
      phone_number: phone,
      shift_bubble_id: shift.shiftId,
      provider_bubble_id: shift.providerId,
      event_name: shift.eventName,
      venue_name: shift.venueName || null,
      shift_date: shift.startDate,
      shift_end: shift.endDate || null,
      shift_type: shift.shiftType || null,
      requested_by: sender.id,
      requested_by_name: sender.firstName,
      message_sent: message,
      status: 'pending',
      confirmation_code: code,
    });
  if (!error) return message;
  if (error.code !== TAKEN) throw error;
  const isAsked = await hasExistingConfirmationRequest(shift.shiftId, phone);
  if (isAsked) throw new Error('A colleague has already asked them.');
  // An earlier try has arrived only now, or somebody else has just taken the code.
  return (await findStored(id)) ?? store(id, phone, request);
}
