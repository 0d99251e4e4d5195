import { BUBBLE_WF_BASE_URL, HAS_LEGACY_SERVICE } from '@/services/config';
import { changed } from '@/services/data/reads';
import { legacyFetch } from '@/services/signIn/legacyAccess';
import { getDataClient } from '@/services/supabaseData';

export type RequestedService = {
  serviceName: string;
  quantity: number;
};

export type RequestedDay = {
  /** A calendar day. */
  date: string;
  startTime: string;
  endTime: string;
  services: RequestedService[];
};

export type NewRequestInput = {
  projectName: string;
  company: string;
  stateCode: string;
  venueName: string;
  venueAddress: string;
  projectType: string;
  expectedAttendance: string;
  requesterName: string;
  onSiteContactName: string;
  onSiteContactPhone: string;
  billingName: string;
  billingPhone: string;
  billingEmail: string;
  billingAddress: string;
  notes: string;
  dates: RequestedDay[];
};

const NUMBER_LIMIT_MS = 15_000;
/** Project numbers by the id of the request, so that another attempt doesn't use up another number. */
const numbers = new Map<string, number>();

/** Files a client's request. Sending it again with the same id returns the project that is there. */
export async function createRequest(
  input: NewRequestInput,
  id: string,
  legacyToken: string | null | undefined,
): Promise<string> {
  const number = numbers.get(id) ?? (await askForNumber(input, legacyToken));
  if (number) numbers.set(id, number);
  const { data } = await getDataClient()
    .rpc('file_project_request', { p_id: id, p_request: input, p_project_number: number ?? undefined })
    .throwOnError();
  changed('projects');
  return data;
}

/** A legacy service that doesn't answer must not keep the request from being filed: the project then has no number. */
async function askForNumber(
  input: NewRequestInput,
  legacyToken: string | null | undefined,
): Promise<number | null> {
  if (HAS_LEGACY_SERVICE) return legacyToken ? fileWithLegacy(input, legacyToken) : null;
  return (await getDataClient().rpc('next_project_number').throwOnError()).data;
}

/** The legacy back end hands out the project's number. */
async function fileWithLegacy(input: NewRequestInput, token: string): Promise<number | null> {
  try {
    const request = {
      method: 'POST',
      body: JSON.stringify({
        Location: input.venueName,
        'Requestor Name': input.requesterName,
        'Requestor Email': '',
        Notes: input.notes,
        'Requestor Phone': '',
        Company: input.company,
        'Project Type': input.projectType,
        Attendance: input.expectedAttendance,
        'Project Name': input.projectName,
        State: input.stateCode,
        Source: 'sentrova',
        Data: input.dates.map(inOneLine).join('; '),
        Event_Dates: JSON.stringify(
          input.dates.map(({ date, startTime, endTime, services }) => ({
            date,
            start_time: startTime,
            end_time: endTime,
            services: services.map(({ serviceName, quantity }) => ({ name: serviceName, quantity })),
          })),
        ),
        Address: input.venueAddress,
      }),
      signal: AbortSignal.timeout(NUMBER_LIMIT_MS),
    };
    const answer = await legacyFetch(`${BUBBLE_WF_BASE_URL}/create-project-v2`, request, token);
    if (!answer.ok) return null;
    const { project_number, ProjectID } = (await answer.json()) as Record<string, unknown>;
    return Number(project_number ?? ProjectID) || null;
  } catch (error) {
    console.warn('[projects] The older back end gave no project number:', error);
    return null;
  }
}

/** 2026-07-04: 07:00-19:00 (2x EMT, 1x Paramedic) */
function inOneLine({ date, startTime, endTime, services }: RequestedDay): string {
  const wanted = services.map(({ quantity, serviceName }) => `${quantity}x ${serviceName}`).join(', ');
  return `${date}: ${startTime}-${endTime} (${wanted})`;
}
