import type { Database } from '@sentrova/api';

import type { AccountId, LegacyUserId } from '@/lib/ids';
import { messageOf } from '@/lib/text/errorText';
import { isCalendarDay } from '@/lib/time/calendarDay';
import { formatDay } from '@/lib/time/days';
import { dateKeyInTz, pad2 } from '@/lib/time/time24';
import { BUBBLE_API_BASE_URL, HAS_LEGACY_SERVICE } from '@/services/config';
import { changed, type Read } from '@/services/data/reads';
import type { DraftPicture } from '@/services/pictures/draftPictures';
import { preparePicture } from '@/services/pictures/preparePicture';
import { linkForOthers } from '@/services/pictures/signedLinks';
import { uploadFile } from '@/services/pictures/uploadFile';
import { serverNow } from '@/services/serverClock';
import { legacyFetch } from '@/services/signIn/legacyAccess';
import { getDataClient } from '@/services/supabaseData';

import { getStateDropdownOptions } from './usStates';

type TrainingRow = Database['public']['Tables']['trainings']['Row'];

/** A certificate or a license. */
export interface Training {
  /** The legacy id. */
  id: string;
  trainingType: string;
  /** The state's full name. */
  issuingState: string;
  trainingDate: string;
  expirationDate: string;
  /** The address of a document, or its path in our own storage. */
  documentUrl?: string;
  verified: boolean;
}

export interface TrainingSubmission {
  trainingType: string;
  issuingState: string;
  /** As typed, such as 3/7/2026. */
  issueDate: string;
  expirationDate: string;
  /** The path of the certificate's picture in our own storage. */
  documentUri?: string;
}

export const TRAINING_TYPES = [
  'Basic EMT',
  'Advanced EMT',
  'Paramedic',
  'Registered Nurse',
  'Nurse Practitioner',
  'Physician Assistant',
  'Physician',
  'CPR/BLS',
  'ACLS',
  'PALS',
  'PHTLS',
  'ITLS',
  'National Registry',
  'Other',
].map((type) => ({ label: type, value: type }));

/** The states that a training can be from. Empty until the states are loaded. */
export const getUSStateOptions = getStateDropdownOptions;

const TOPIC = 'trainings';
const BUCKET = 'training-documents';

export const trainingsOf = (userId: LegacyUserId): Read<Training[]> => ({
  name: [TOPIC, userId],
  load: () => fetchTrainings(userId),
});

export async function fetchTrainings(userId: LegacyUserId): Promise<Training[]> {
  const { data } = await getDataClient()
    .from('trainings')
    .select('bubble_id, type, state, issue_date, expiration_date, attachment, contractor, verified')
    .eq('contractor', userId)
    .order('created_at')
    .throwOnError();
  return data.map(toTraining);
}

function toTraining(
  row: Pick<
    TrainingRow,
    'bubble_id' | 'type' | 'state' | 'issue_date' | 'expiration_date' | 'attachment' | 'verified'
  >,
): Training {
  return {
    id: row.bubble_id ?? '',
    trainingType: row.type ?? '',
    issuingState: row.state ?? '',
    trainingDate: row.issue_date ?? '',
    expirationDate: row.expiration_date ?? '',
    documentUrl: row.attachment ? row.attachment.replace(/^\/\//, 'https://') : undefined,
    verified: row.verified ?? false,
  };
}

/** A day counts as its midnight in UTC. In zones west of that, it would show as the day before. */
export function formatTrainingDay(day: string): string {
  return (day && formatDay(day.slice(0, 10), 'Jan 5, 2026', 'UTC')) || day || 'N/A';
}

/** A training expires on the day after its last one, by the phone's calendar. */
export const isExpired = ({ expirationDate }: Training) =>
  expirationDate !== '' && expirationDate.slice(0, 10) < dateKeyInTz(serverNow());

export async function documentAddress(documentUrl: string): Promise<string> {
  return /^https?:\/\//.test(documentUrl) ? documentUrl : linkForOthers(BUCKET, documentUrl);
}

/** Stores a picture among its owner's documents, and returns its path. A picture that is sent again is stored only once. */
export async function uploadTrainingDocument(owner: AccountId, picture: DraftPicture): Promise<string> {
  const { uri, mimeType } = await preparePicture(picture);
  const path = `${owner}/${picture.id}.${mimeType === 'image/png' ? 'png' : 'jpg'}`;
  await uploadFile({ bucket: BUCKET, path, uri, mimeType });
  return path;
}

/** Adds a training for the signed-in user, and returns its legacy id. A training with the same `id` stays as it is. */
export async function submitTraining(submission: TrainingSubmission, id: string): Promise<string> {
  validateTrainingPayload(submission);
  const { data, error } = await getDataClient().rpc('submit_my_training', {
    p_payload: {
      id,
      type: submission.trainingType.trim(),
      state: submission.issuingState.trim(),
      issue_date: normalizeDate(submission.issueDate),
      expiration_date: normalizeDate(submission.expirationDate),
      attachment: submission.documentUri ?? null,
    },
  });
  // Also after a failure: the training may have arrived, and only the answer got lost.
  changed(TOPIC);
  if (error) {
    console.error('[Trainings] submit_my_training failed:', messageOf(error));
    throw new Error(error.message, { cause: error });
  }
  return data ?? '';
}

/** Midnight in UTC of a day that was typed as 3/7/25. An ISO date stays as it is. */
export function normalizeDate(text: string): string {
  if (text.includes('-') && text.length >= 10) return text;
  const [month, day, year, ...rest] = text.split('/');
  if (month && day && year && rest.length === 0) {
    return `${year.length === 2 ? '20' : ''}${year}-${pad2(Number(month))}-${pad2(Number(day))}T00:00:00.000Z`;
  }
  const date = new Date(text);
  return text && !Number.isNaN(date.getTime()) ? date.toISOString() : text;
}

function instantOf(typed: string): number {
  // Browsers take the month and year "12/25" for December 25, 2001.
  const parts = typed.match(/\d+|[a-z]+/gi) ?? [];
  if (parts.length < 3) return NaN;
  const text = normalizeDate(typed);
  const day = text.slice(0, 10);
  // Some phones take February 30 for a day in March.
  return /^\d{4}-/.test(text) && !isCalendarDay(day) ? NaN : Date.parse(text);
}

export function validateTrainingPayload(training: TrainingSubmission): void {
  const issued = instantOf(training.issueDate);
  const expires = instantOf(training.expirationDate);
  const fault =
    (!training.trainingType.trim() && 'Training type is required') ||
    (!training.issuingState.trim() && 'Issuing state is required') ||
    (Number.isNaN(issued) && 'Valid issue date is required') ||
    (Number.isNaN(expires) && 'Valid expiration date is required') ||
    (expires <= issued && 'Expiration date must be after issue date');
  if (fault) throw new Error(fault);
}

/** If the firm has the legacy back end, only that takes this change. */
export async function updateTrainingVerification(trainingId: string, verified: boolean): Promise<void> {
  if (HAS_LEGACY_SERVICE) {
    const { ok, status } = await legacyFetch(`${BUBBLE_API_BASE_URL}/training/${trainingId}`, {
      method: 'PATCH',
      body: JSON.stringify({ 'Verified?': verified }),
    });
    if (!ok) throw new Error(`Failed to update training verification (${status})`);
  } else {
    await getDataClient()
      .rpc('verify_training', { p_training_id: trainingId, p_verified: verified })
      .throwOnError();
  }
  changed(TOPIC);
  changed('accounts');
}

const unverified = (columns: string, options?: { count: 'exact'; head: true }) =>
  getDataClient().from('trainings').select(columns, options).eq('verified', false);

export async function fetchUnverifiedTrainingCount(): Promise<number> {
  const { count } = await unverified('id', { count: 'exact', head: true }).throwOnError();
  return count ?? 0;
}
