import { changed, type Read } from '@/services/data/reads';
import { serverNow } from '@/services/serverClock';
import { throwUnlessKnown } from '@/services/unsent/lostAnswer';
import { getDataClient } from '@/services/supabaseData';

import { invokeRecruitmentFunction } from './functions';
import { TOPIC } from './topic';

/** A free time that a recruiter has for interviews. */
export interface InterviewSlot {
  id: string;
  startTime: string;
  endTime: string;
  notes: string | null;
  interviewer: string | null;
}

export interface UpcomingInterview {
  id: string;
  candidateId: string;
  googleMeetUrl: string | null;
  startTime: string;
  endTime: string | null;
  candidateName: string | null;
  candidatePosition: string | null;
  candidateEmail: string | null;
  candidatePhone: string | null;
  interviewer: string | null;
}

export type InterviewOutcome = 'ready_for_onboard' | 'rejected' | 'undecided';

const MOST_SLOTS = 1000;
const MOST_AHEAD = 50;

/** The free times of all recruiters, the next ones first. */
export const availableSlots: Read<InterviewSlot[]> = {
  name: [TOPIC, 'slots'],
  async load() {
    const { data } = await getDataClient()
      .from('interview_slots')
      .select('*, owner:users (display_name, full_name)')
      .eq('status', 'available')
      .gte('start_time', serverNow())
      .order('start_time')
      .order('id')
      .limit(MOST_SLOTS)
      .throwOnError();
    return data.map(({ owner, ...row }) => ({
      id: row.id,
      startTime: row.start_time,
      endTime: row.end_time,
      notes: row.notes,
      interviewer: owner && (owner.display_name ?? owner.full_name),
    }));
  },
};

/** A time that is sent again with the same id is stored only once. */
export async function createInterviewSlot(
  times: Pick<InterviewSlot, 'startTime' | 'endTime'>,
  id: string,
): Promise<Pick<InterviewSlot, 'id'>> {
  const slots = getDataClient().from('interview_slots');
  const { error } = await slots.insert({ id, start_time: times.startTime, end_time: times.endTime });
  throwUnlessKnown(error);
  changed(TOPIC, 'slots');
  return { id };
}

/** The next ones first. An interview that has begun stays listed until its outcome is recorded. */
export const upcomingInterviews: Read<UpcomingInterview[]> = {
  name: [TOPIC, 'interviews'],
  async load() {
    const { data } = await getDataClient()
      .rpc('recruitment_interviews', { p_limit: MOST_AHEAD })
      .throwOnError();
    return data.map((row) => ({
      id: row.id,
      candidateId: row.candidate_id,
      googleMeetUrl: row.google_meet_url,
      startTime: row.start_time,
      endTime: row.end_time,
      candidateName: row.full_name,
      candidatePosition: row.applied_position,
      candidateEmail: row.email,
      candidatePhone: row.phone,
      interviewer: row.interviewer,
    }));
  },
};

/** Mails the candidate a link to choose one of these times. `key` stays the same for another try. */
export async function requestInterview(
  candidateId: string,
  slotIds: readonly string[],
  key: string,
): Promise<void> {
  await invokeRecruitmentFunction('recruitment-request-interview', {
    candidate_id: candidateId,
    slot_ids: slotIds,
    idempotency_key: key,
  });
}

export async function scheduleInterviewDirect(candidateId: string, slotId: string): Promise<void> {
  await invokeRecruitmentFunction('recruitment-schedule-interview', {
    candidate_id: candidateId,
    slot_id: slotId,
  });
}

export async function cancelInterview(interviewId: string, reason = ''): Promise<void> {
  await invokeRecruitmentFunction('recruitment-cancel-interview', { interview_id: interviewId, reason });
}

/** False when the candidate has booked meanwhile. */
export async function cancelAvailabilityRequest(requestId: string): Promise<boolean> {
  const { data } = await getDataClient()
    .rpc('cancel_availability_request', { p_request_id: requestId })
    .throwOnError();
  changed(TOPIC);
  return data;
}

/** The recruiter who has recorded an outcome can replace it: the last one counts. */
export async function completeInterview(
  interviewId: string,
  outcome: InterviewOutcome,
  notes: string,
): Promise<void> {
  await getDataClient()
    .rpc('complete_interview', {
      p_interview_id: interviewId,
      p_outcome: outcome,
      p_notes: notes.trim() || undefined,
    })
    .throwOnError();
  changed(TOPIC);
}

/** The candidate didn't come. The server writes it into their history. */
export async function markNoShow(interviewId: string): Promise<void> {
  await getDataClient().from('interviews').update({ status: 'no_show' }).eq('id', interviewId).throwOnError();
  changed(TOPIC);
}
