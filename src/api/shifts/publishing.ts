import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { manyChanged } from '@/services/data/reads';
import { serverTime } from '@/services/serverClock';
import { invokeEdgeFunction } from '@/services/supabaseData';

import { requestMark } from './actions';

interface Failure {
  success: false;
  error: string;
  errorCode?: string;
}

type Result<Fields> = ({ success: true } & Fields) | Failure;

/** A shift that couldn't be published or made a draft, with the reason. */
interface Skipped {
  reason?: string;
}

interface Answer {
  ok?: boolean;
  published_ids?: string[];
  assigned_ids?: string[];
  open_ids?: string[];
  unpublished_ids?: string[];
  skipped?: Skipped[];
  dedup?: boolean;
  error?: { code?: string; message?: string };
}

/** Shows drafts to providers. Assigned shifts go to their provider, the others become open shifts. */
export async function publishShifts(
  shiftIds: string[],
  { notify = true }: { notify?: boolean } = {},
): Promise<
  Result<{
    publishedIds: string[];
    assignedIds?: string[];
    openIds?: string[];
    /** One entry for each shift that wasn't published. */
    skipped?: Skipped[];
    dedup?: boolean;
  }>
> {
  if (shiftIds.length === 0) return { success: true, publishedIds: [] };
  const answer = await send('shift-publish', shiftIds, 'Publish failed', { notify });
  if ('success' in answer) return answer;
  return {
    success: true,
    publishedIds: answer.published_ids ?? [],
    assignedIds: answer.assigned_ids ?? [],
    openIds: answer.open_ids ?? [],
    skipped: answer.skipped ?? [],
    dedup: answer.dedup ?? false,
  };
}

interface PublishedShift {
  startDate: string;
  providerId?: string | null;
}

/** Tells schedulers which of the shifts no provider is offered, since they have begun without one. Null if there are none. */
export function notOffered(shifts: readonly PublishedShift[]): string | null {
  const hasBegun = ({ startDate, providerId }: PublishedShift) =>
    !providerId && Date.parse(startDate) <= serverTime();
  const begun = shifts.filter(hasBegun).length;
  if (begun === 0) return null;
  const which = shifts.length === 1 ? 'It' : `${begun} of ${shifts.length}`;
  return begun === 1
    ? `${which} has begun, so it isn't offered to providers. Assign somebody to it, or let it start later.`
    : `${which} have begun, so they aren't offered to providers. Assign somebody to them, or let them start later.`;
}

/** Makes published shifts drafts again, which no provider sees. */
export async function unpublishShifts(
  shiftIds: string[],
): Promise<Result<{ unpublishedIds: string[]; skipped?: Skipped[]; dedup?: boolean }>> {
  if (shiftIds.length === 0) return { success: true, unpublishedIds: [] };
  const answer = await send('shift-unpublish', shiftIds, 'Unpublish failed');
  if ('success' in answer) return answer;
  return {
    success: true,
    unpublishedIds: answer.unpublished_ids ?? [],
    skipped: answer.skipped ?? [],
    dedup: answer.dedup ?? false,
  };
}

async function send(
  name: string,
  shiftIds: string[],
  failure: string,
  options: { notify?: boolean } = {},
): Promise<Answer | Failure> {
  try {
    const body = { shift_bubble_ids: shiftIds, ...requestMark(), ...options };
    // If the same request comes again, the server answers what it did the first time.
    const data = await sendAgainIfLost(async () => {
      const answer = await invokeEdgeFunction<Answer | null>(name, { body });
      if (answer.error) throw answer.error as Error;
      return answer.data;
    });
    if (data?.ok) return data;
    return { success: false, error: data?.error?.message || failure, errorCode: data?.error?.code };
  } catch (error) {
    return { success: false, error: (error as Error).message || failure };
  } finally {
    // Also after a failure: only the answer may have been lost.
    manyChanged('marketplace');
  }
}
