import { formatHourMinute24 } from '@/lib/time/time24';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { changed, type Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

export type HvivStatus = 'pending' | 'confirmed' | 'en_route' | 'in_progress' | 'completed' | 'cancelled';

/** IV therapy that a customer has booked. */
export interface HvivAppointment {
  appointmentId: string;
  customerName: string;
  customerPhone?: string;
  customerEmail?: string;
  waiverSigned: boolean;
  /** The calendar day. `time` is the hour, both by the clocks of the place. */
  date: string;
  time: number;
  status: string;
  isInRoom: boolean;
  locationName?: string;
  conciergeRoom?: string;
  notes: string;
  isPaid: boolean;
  paymentAmount?: number;
  gratuity?: number;
  lineItems: { id: string; itemName: string; qty: number; lineTotal: number }[];
  /** The legacy id of the provider who has accepted the appointment. Missing while it is open. */
  assignedProvider?: string;
}

export const isDone = ({ status }: Pick<HvivAppointment, 'status'>) =>
  status === 'completed' || status === 'cancelled';

/** The start by the clocks of the place, without a time zone. */
export const startOf = ({ date, time }: Pick<HvivAppointment, 'date' | 'time'>) =>
  `${date.slice(0, 10)}T${formatHourMinute24(time)}`;

/**
 * The appointments that the provider has accepted and not finished, and those that they may accept. Providers who may not
 * accept any more still finish a therapy that is running, but needn't hear what others change.
 */
export const hvivAppointments = (userId: string, mayAccept: boolean): Read<HvivAppointment[]> => ({
  name: ['hviv-appointments', userId, mayAccept],
  load: () => load(),
  follows: mayAccept ? [{ table: 'hviv_appointments' }, { table: 'hviv_withdrawals' }] : undefined,
  isKept: true,
});

export const hvivAppointment = (appointmentId: string): Read<HvivAppointment | null> => ({
  name: ['hviv-appointment', appointmentId],
  load: async () => (await load(appointmentId))[0] ?? null,
  follows: [
    { table: 'hviv_appointments', filter: `id=eq.${appointmentId}` },
    { table: 'hviv_withdrawals', filter: `appointment_id=eq.${appointmentId}` },
  ],
});

interface Customer {
  full_name: string | null;
  first_name: string | null;
  last_name: string | null;
  email: string | null;
  phone: string | number | null;
  waiver_signed: boolean | null;
}

async function load(appointmentId?: string): Promise<HvivAppointment[]> {
  const { data } = await getDataClient().rpc('get_hviv_appointments', { p_id: appointmentId }).throwOnError();
  return data.map((row) => {
    const customer = row.customer as unknown as Customer | null;
    return {
      appointmentId: row.id,
      customerName: customer ? nameOf(customer) : 'Unknown Customer',
      customerPhone: customer?.phone ? String(customer.phone) : undefined,
      customerEmail: customer?.email ?? undefined,
      waiverSigned: customer?.waiver_signed ?? false,
      date: row.date ?? '',
      time: row.time ?? 0,
      status: row.status ?? 'pending',
      isInRoom: row.type === 'in_room',
      locationName: row.location_name ?? undefined,
      conciergeRoom: row.concierge_room ?? undefined,
      notes: row.notes ?? '',
      isPaid: row.payment_status === 'paid',
      paymentAmount: row.payment_amount ?? undefined,
      gratuity: row.gratuity ?? undefined,
      lineItems: row.line_items as unknown as HvivAppointment['lineItems'],
      assignedProvider: row.assigned_provider ?? undefined,
    };
  });
}

function nameOf({ full_name, first_name, last_name }: Customer): string {
  return full_name || [first_name, last_name].filter(Boolean).join(' ').trim() || 'Unknown';
}

/** Fails if somebody else has the appointment, and says so. */
export async function claimHvivAppointment(appointmentId: string): Promise<void> {
  try {
    await sendAgainIfLost(() =>
      getDataClient().rpc('claim_hviv_appointment', { p_id: appointmentId }).throwOnError(),
    );
  } finally {
    tell(appointmentId);
  }
}

export async function updateHvivStatus(appointmentId: string, status: HvivStatus): Promise<void> {
  await sendAgainIfLost(() =>
    getDataClient()
      .from('hviv_appointments')
      .update({ status })
      .eq('id', appointmentId)
      .select('id')
      .single()
      .throwOnError(),
  );
  tell(appointmentId);
}

/**
 * Saves notes that began as `before`, and keeps what others have written meanwhile. Returns the notes as they are now, or
 * null if the appointment is no longer the user's.
 */
export async function saveHvivNotes(
  appointmentId: string,
  text: string,
  before: string,
): Promise<string | null> {
  const { data } = await getDataClient()
    .rpc('save_hviv_notes', { p_id: appointmentId, p_text: text, p_before: before })
    .throwOnError();
  tell(appointmentId);
  return data;
}

function tell(appointmentId: string): void {
  changed('hviv-appointments');
  changed('hviv-appointment', appointmentId);
}
