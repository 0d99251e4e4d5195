import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import type { BookedTime } from './eventDates';
import type { ShiftType } from '../shifts/shiftTypes';

/** A client's project with days still ahead. */
export interface ProjectSummary {
  projectId: string;
  projectNumber: number | null;
  name: string;
  clientName: string | null;
  state: string | null;
  status: string | null;
  venueName: string | null;
  venueAddress: string | null;
  sessionId: string;
  /** Such as "2026-07-04". */
  startDate: string;
  endDate: string;
}

interface ProjectQuery {
  /** A whole project number, or a part of the name. */
  search?: string;
  /** The state's abbreviation. */
  state?: string;
  order?: 'date' | 'project_number';
}

export const upcomingProjects = ({ search = '', state, order = 'date' }: ProjectQuery = {}): Read<
  ProjectSummary[]
> => ({
  name: ['projects', 'upcoming', search.trim(), state ?? '', order],
  async load() {
    const { data } = await getDataClient()
      .rpc('upcoming_projects', { p_search: search.trim(), p_state: state, p_order: order })
      .throwOnError();
    return data.map((row) => ({
      projectId: row.project_id,
      projectNumber: row.project_number,
      name: row.project_name || 'Unnamed Project',
      clientName: row.client_name,
      state: row.state_abbr,
      status: row.project_status,
      venueName: row.venue_name,
      venueAddress: row.venue_address,
      sessionId: row.session_id,
      startDate: row.first_day,
      endDate: row.last_day,
    }));
  },
});

export interface BookedDay extends BookedTime {
  date: string;
  services: { serviceName: string; quantity: number }[];
}

/** What a client has booked with a request, also days that are over. */
export const bookedDays = (sessionId: string): Read<BookedDay[]> => ({
  name: ['projects', 'booked-days', sessionId],
  async load() {
    const { data } = await getDataClient()
      .from('rs_dates')
      .select('date, start_time, end_time, rs_services (service_name, quantity, created_at)')
      .eq('session_id', sessionId)
      .order('date')
      .order('created_at', { referencedTable: 'rs_services' })
      .throwOnError();
    return data.map((day) => ({
      date: day.date,
      startTime: day.start_time,
      endTime: day.end_time,
      services: day.rs_services.map(({ service_name, quantity }) => ({
        serviceName: service_name,
        quantity: quantity ?? 1,
      })),
    }));
  },
});

export interface ShiftSuggestion extends BookedTime {
  serviceName: string;
  shiftType: ShiftType;
  quantity: number;
  selected: boolean;
}

export const SERVICE_TO_SHIFT_TYPE: Record<string, ShiftType> = {
  EMT: 'EMT',
  Medic: 'Paramedic',
  Paramedic: 'Paramedic',
  Set: 'Paramedic',
  'Set Medic': 'Paramedic',
  'Nurse (RN)': 'RN',
  Physician: 'Physician',
  'EMT Supervisor': 'Lead',
  Dispatcher: 'RIDARU',
  Lifeguard: 'Lifeguard',
};

/** Services that are scheduled in other ways than by shifts. */
const NOT_STAFFED_BY_SHIFTS = ['BLS Ambulance', 'ALS Ambulance', 'Suggest Coverage'];

/** Shifts for what is booked, day by day. */
export function generateShiftSuggestions(days: BookedDay[]): ShiftSuggestion[] {
  return days.flatMap(({ date, startTime, endTime, services }) =>
    services.flatMap(({ serviceName, quantity }) => {
      if (quantity <= 0 || NOT_STAFFED_BY_SHIFTS.includes(serviceName)) return [];
      const shiftType = Object.hasOwn(SERVICE_TO_SHIFT_TYPE, serviceName)
        ? SERVICE_TO_SHIFT_TYPE[serviceName]
        : undefined;
      if (!shiftType) {
        console.warn('[Projects] No shift type mapping for service:', serviceName);
        return [];
      }
      return [{ serviceName, shiftType, quantity, date, startTime, endTime, selected: true }];
    }),
  );
}
