/*
 * Turns the latest guardian consent into the subtitle, icon colour and done mark of a row. The
 * cases are tried from top to bottom and the first match wins, so their order matters. Whether the
 * row is done comes from isGuardianSettled; the branches merely pass it on.
 */
import type { GuardianAuthorization, GuardianConsent } from '@/api/charts/guardians';
import { isGuardianSettled } from '@/api/charts/rules/completion';
import { hasDeclinedBefore } from '@/api/charts/rules/guardianState';
import type { ColorValue } from '@/components/basics/useColor';

import { DONE, WAITS } from './ActionRow';

interface GuardianRow {
  subtitle: string;
  iconColor: ColorValue;
  isDone: boolean;
}

/** How far the consent of a minor's guardian is. */
export function guardianRow(isRequired: boolean, latest: GuardianConsent | null): GuardianRow {
  const isDone = isGuardianSettled(latest);
  // Without an expiry date nothing lapses. A date that can't be parsed gives NaN, which compares
  // as false, so it doesn't lapse either.
  const hasLapsed = Boolean(latest?.tokenExpiresAt && Date.parse(latest.tokenExpiresAt) < Date.now());
  if (latest?.status === 'completed') {
    return { subtitle: answerOf(latest), iconColor: latest.authorizeTreatment ? DONE : WAITS, isDone };
  }
  if (latest?.status === 'waived') {
    const hasDeclined = hasDeclinedBefore(latest);
    // The filter drops a false or absent part, so no stray dash is left: the reason 'Phone off'
    // without an earlier refusal reads 'Override on file — Phone off'.
    const subtitle = [hasDeclined && 'Guardian declined treatment', 'Override on file', latest.waiverReason]
      .filter(Boolean)
      .join(' — ');
    return { subtitle, iconColor: hasDeclined ? WAITS : 'iconMuted', isDone };
  }
  if (latest?.status === 'pending' && !hasLapsed) {
    return { subtitle: 'Waiting for guardian response…', iconColor: WAITS, isDone };
  }
  // A pending request past its date gets here with its status unchanged. So does a failed SMS
  // whose link has lapsed, as this stands before that case.
  if (latest && (latest.status === 'expired' || hasLapsed)) {
    return { subtitle: 'Link expired — re-send or record verbal consent', iconColor: WAITS, isDone };
  }
  if (latest?.status === 'sms_failed') {
    return { subtitle: 'SMS failed — try again or record verbal consent', iconColor: WAITS, isDone };
  }
  return isRequired
    ? { subtitle: 'Required — send consent or record an override', iconColor: 'primary', isDone }
    : { subtitle: 'Optional — send guardian consent form via SMS', iconColor: 'iconMuted', isDone };
}

/** The guardian's answer in a few words. A declined treatment must not look like an allowed one. */
function answerOf({ authorizeTreatment, authorizeTransport, completionMethod }: GuardianAuthorization) {
  // The first word follows the treatment alone: treatment allowed and transport refused online
  // gives 'Authorized via web form · ✓ Treatment · ✗ Transport'.
  return [
    `${authorizeTreatment ? 'Authorized' : 'Declined'} via ${completionMethod === 'verbal' ? 'verbal' : 'web form'}`,
    `${authorizeTreatment ? '✓' : '✗'} Treatment`,
    `${authorizeTransport ? '✓' : '✗'} Transport`,
  ].join(' · ');
}
