import type { Database, Json } from '@sentrova/api';
import { PostgrestError } from '@supabase/supabase-js';

import type { AccountId } from '@/lib/ids';
import { changed, keep, queries, readKept, type Read } from '@/services/data/reads';
import { getCurrentAuthUserId, getDataClient } from '@/services/supabaseData';

type Tables = Database['public']['Tables'];

export interface AARQuestion {
  /** Answers are stored under this key. */
  key: string;
  type: string;
  label: string;
  required: boolean;
}

export interface AARCampaign extends Omit<Tables['aar_campaigns']['Row'], 'questions'> {
  questions: AARQuestion[];
}

/** A survey that waits for the user. */
export interface AARParticipation extends Pick<
  Tables['aar_participants']['Row'],
  'id' | 'campaign_id' | 'status'
> {
  campaign: AARCampaign;
}

export interface AARAnswer {
  /** From 0 to 5. */
  rating?: number;
  notes?: string;
  text?: string;
  value?: 'yes' | 'no' | 'maybe';
}

/** By the questions' keys. */
export type AARAnswers = Record<string, AARAnswer>;

export const openSurveys = (userId: AccountId): Read<AARParticipation[]> => ({
  name: ['surveys', userId, 'open'],
  async load() {
    const open = await fetchActiveParticipations(userId);
    // Keeps each survey on the phone, so that it opens at once, also without a network.
    for (const { campaign } of open) keep(surveyCampaign(campaign.id).name, campaign);
    return open;
  },
  follows: [{ table: 'aar_participants', filter: `user_id=eq.${userId}` }],
  isKept: true,
});

const isOpen = ({ campaign: { deadline } }: AARParticipation) =>
  deadline === null || Date.parse(deadline) > Date.now();

/** Finds the survey of a tapped notice. The server is only asked for a survey that the phone doesn't know. */
export async function findParticipation(campaignId?: string): Promise<AARParticipation | null> {
  const userId = (await getCurrentAuthUserId()) as AccountId;
  const { name } = openSurveys(userId);
  const known = queries.getQueryData<AARParticipation[]>(name) ?? (await readKept<AARParticipation[]>(name));
  const wanted = known?.find((survey) => isOpen(survey) && survey.campaign_id === campaignId);
  return wanted ?? fetchActiveParticipation();
}

export async function fetchActiveParticipation(): Promise<AARParticipation | null> {
  return (await fetchActiveParticipations())[0] ?? null;
}

/** Surveys that close first come first, those without an end come last. */
export async function fetchActiveParticipations(of?: AccountId): Promise<AARParticipation[]> {
  const userId = of ?? (await getCurrentAuthUserId().catch(() => null));
  if (!userId) return [];
  const { data: waiting } = await getDataClient()
    .from('aar_participants')
    .select('id, campaign_id, status')
    .eq('status', 'pending')
    .eq('user_id', userId)
    .throwOnError();
  if (waiting.length === 0) return [];
  const { data: campaigns } = await getDataClient()
    .from('aar_campaigns')
    .select('*')
    .in('id', [...new Set(waiting.map((row) => row.campaign_id))])
    .eq('status', 'active')
    .or(`deadline.is.null,deadline.gt.${new Date().toISOString()}`)
    .order('deadline', { ascending: true, nullsFirst: false })
    .throwOnError();
  return campaigns.map((campaign) => ({
    ...waiting.find((row) => row.campaign_id === campaign.id)!,
    campaign: toCampaign(campaign),
  }));
}

export const surveyCampaign = (campaignId: string): Read<AARCampaign | null> => ({
  name: ['surveys', 'campaign', campaignId],
  load: () => fetchCampaign(campaignId),
  isKept: true,
});

/** Also a campaign that has closed. */
export async function fetchCampaign(campaignId: string): Promise<AARCampaign | null> {
  const { data } = await getDataClient()
    .from('aar_campaigns')
    .select('*')
    .eq('id', campaignId)
    .maybeSingle()
    .throwOnError();
  return data && toCampaign(data);
}

function toCampaign(row: Tables['aar_campaigns']['Row']): AARCampaign {
  return { ...row, questions: (row.questions ?? []) as unknown as AARQuestion[] };
}

/**
 * Ends the survey. The same answers can be sent again, as after a lost reply. If other answers have ended it before, as from
 * another phone, these aren't stored, and the reason is returned.
 */
export async function submitResponse(
  participantId: string,
  campaignId: string,
  answers: AARAnswers,
): Promise<string | null> {
  let notTaken: string | null = null;
  try {
    await getDataClient()
      .rpc('submit_aar_response', {
        p_participant_id: participantId,
        p_campaign_id: campaignId,
        p_answers: answers as unknown as Json,
      })
      .throwOnError();
  } catch (error) {
    if (!(error instanceof PostgrestError && error.details === 'completed')) throw error;
    notTaken = error.message;
  }
  changed('surveys');
  return notTaken;
}

/** The keys of the questions that must be answered and aren't, in their order. */
export function missingAnswers(questions: readonly AARQuestion[], answers: AARAnswers): string[] {
  return questions
    .filter(({ required, type, key }) => {
      const answer = answers[key];
      if (!required) return false;
      if (type === 'rating') return !answer?.rating;
      if (type === 'text') return !answer?.text?.trim();
      return type === 'yes_no_maybe' && !answer?.value;
    })
    .map(({ key }) => key);
}
