import { useEffect, useEffectEvent, useState } from 'react';

import {
  createGuardianAuthRow,
  latestGuardianAuth,
  requestGuardianAuth,
  withdrawGuardianAuth,
  type GuardianAuthorization,
} from '@/api/charts/guardians';
import { reloadChartChats } from '@/api/chat/careTeamChat';
import { useLoaded } from '@/contexts/data/useLoaded';
import { explainError, formatErrorForUser, messageOf } from '@/lib/text/errorText';
import { normalizePhoneE164, phoneProblem } from '@/lib/text/phoneNumber';
import { useNow } from '@/lib/time/useNow';
import { showAlert } from '@/services/alert';
import { isUnanswered } from '@/services/unsent/lostAnswer';

export interface Guardian {
  name: string;
  phone: string;
  relationship: string;
}

export type ConsentStep = 'form' | 'waiting' | 'expired' | 'completed' | 'waived';

function stepOf(latest: GuardianAuthorization | null, now: number): ConsentStep {
  switch (latest?.status) {
    case 'completed':
    case 'waived':
    case 'expired':
      return latest.status;
    case 'pending':
      return latest.tokenExpiresAt && Date.parse(latest.tokenExpiresAt) < now ? 'expired' : 'waiting';
    default:
      return 'form';
  }
}

/** The guardian's consent, or the request for it, that counts for a chart, live, and what one can do about it. */
export function useGuardianRequest(chartId: string, patientName: string | undefined) {
  const latest = useLoaded(latestGuardianAuth(chartId));
  const record = latest.data ?? null;
  /** What the app is doing on the server right now, in words for the user. */
  const [task, setTask] = useState<string | null>(null);
  /** The requests that the user left by starting over. The form shows in their place, whatever their status is. */
  const [abandonedRequestIds, setLeftIds] = useState<string[]>([]);
  const [askedId, setAskedId] = useState<string | null>(null);
  const now = useNow();
  const step = record && abandonedRequestIds.includes(record.id) ? 'form' : stepOf(record, now);
  useAnswerAlert(record?.id === askedId ? record : null, patientName);

  async function send(request: () => Promise<GuardianAuthorization>): Promise<boolean> {
    setTask('Sending authorization request...');
    try {
      // A text that seemed to fail may have arrived. Only the new link must be open for an answer.
      if (record?.status === 'sms_failed') await withdrawGuardianAuth(record.id);
      setAskedId((await request()).id);
      return true;
    } finally {
      setTask(null);
    }
  }

  return {
    ...latest,
    record,
    step,
    task,

    /** Whether the text is on its way. */
    async sendText({ name, phone, relationship }: Guardian): Promise<boolean> {
      const number = normalizePhoneE164(phone);
      if (!name.trim() || !phone.trim() || !relationship) {
        showAlert('Missing Info', 'Please fill in guardian name, phone, and relationship.');
        return false;
      }
      if (!number) {
        showAlert('Check the Phone Number', phoneProblem(phone)!);
        return false;
      }
      try {
        const isSent = await send(() => requestGuardianAuth(chartId, number, name.trim(), relationship));
        // From now on the care team can write to the guardian.
        reloadChartChats(chartId);
        return isSent;
      } catch (error) {
        console.warn('[GuardianAuthScreen] send error:', messageOf(error));
        const sentence = 'Failed to send authorization request. Please try again.';
        // A refusal says why, such as for a phone that gets no texts.
        showAlert('Error', isUnanswered(error) ? sentence : explainError((error as Error).cause, sentence));
        return false;
      }
    },

    /** Whether there is a code to show. */
    async showCode({ name, relationship }: Guardian): Promise<boolean> {
      if (!name.trim() || !relationship) {
        showAlert(
          'Missing Info',
          'Please fill in guardian name and relationship before showing the QR code.',
        );
        return false;
      }
      try {
        return await send(() => createGuardianAuthRow(chartId, name.trim(), relationship));
      } catch (error) {
        console.warn('[GuardianAuthScreen] qr error:', messageOf(error));
        showAlert('Error', formatErrorForUser(error, 'Could not start QR mode. Please try again.'));
        return false;
      }
    },

    /** Goes back to the form, and withdraws a link that could still be answered. */
    async startOver(): Promise<void> {
      if (!record) return;
      setTask('Cancelling the request...');
      try {
        if (record.status === 'pending') await withdrawGuardianAuth(record.id);
        setLeftIds([record, ...record.older].map(({ id }) => id));
      } catch (error) {
        console.warn('[GuardianAuthScreen] withdrawal error:', messageOf(error));
        showAlert('Could not cancel the request', explainError(error, 'Please try again.'));
        latest.refresh();
      } finally {
        setTask(null);
      }
    },
  };
}

/**
 * Tells the user the answer to a request that was made on this screen, or that its text hasn't arrived. By then another
 * patient's chart may be open, so the alert names the patient.
 */
function useAnswerAlert(asked: GuardianAuthorization | null, patientName: string | undefined) {
  const isAnswered = asked?.status === 'completed';
  const isLost = asked?.status === 'sms_failed';
  const tell = (title: string, ...lines: (string | false | null)[]) =>
    showAlert(title, [patientName, ...lines].filter(Boolean).join('\n'));
  const tellAnswer = useEffectEvent(() => {
    const { authorizeTreatment, authorizeTransport, custodyContact, completionMethod } = asked!;
    tell(
      completionMethod === 'verbal' ? 'Verbal consent recorded' : 'Guardian responded',
      `Treatment: ${authorizeTreatment ? 'Yes' : 'No'}`,
      `Transport: ${authorizeTransport ? 'Yes' : 'No'}`,
      authorizeTransport === false && custodyContact && `Custody: ${custodyContact}`,
    );
  });
  const tellLoss = useEffectEvent(() =>
    tell('Guardian SMS Failed', "The guardian didn't get the link. Call them instead."),
  );
  useEffect(() => {
    if (isAnswered) tellAnswer();
  }, [isAnswered]);
  useEffect(() => {
    if (isLost) tellLoss();
  }, [isLost]);
}
