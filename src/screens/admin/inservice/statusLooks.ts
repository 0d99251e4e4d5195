/*
 * Maps a completion's status to its wording, icon and color, so that the list and the record
 * screen agree on how a status looks.
 */
import type { IconName } from '@/components/basics/Icon';
import type { ColorValue } from '@/components/basics/useColor';

interface StatusLooks {
  /** The status as lists show it. */
  label: string;
  /** The status as the signed record itself shows it. */
  title: string;
  icon: IconName;
  color: ColorValue;
}

const LOOKS: Record<string, StatusLooks> = {
  fully_signed: { label: 'Complete', title: 'Fully Signed', icon: 'checkmark-circle', color: 'success' },
  awaiting_supervisor_signoff: {
    label: 'Awaiting Supervisor',
    title: 'Awaiting Supervisor Signoff',
    icon: 'time-outline',
    color: 'alert',
  },
  completed_provider_signed: {
    label: 'Provider Signed',
    title: 'Provider Signed',
    icon: 'create-outline',
    color: 'alert',
  },
};

/**
 * The fallback is needed because a status is any string. For an unlisted "archived", lists say
 * "Not Started" while the record's banner shows "archived" itself.
 */
export const looksOf = (status: string): StatusLooks =>
  LOOKS[status] ?? { label: 'Not Started', title: status, icon: 'help-circle-outline', color: 'textMuted' };
