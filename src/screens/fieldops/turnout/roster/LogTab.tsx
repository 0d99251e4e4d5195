/*
 * Lists the turnout log as rows, each with an icon for its action, what happened, who did it and
 * when. The loading state and the entries both come from the `log` passed in, so this tab can fail
 * or refresh apart from the others.
 */
import type { TurnoutLogEntry } from '@/api/turnout/turnouts';
import type { IconName } from '@/components/basics/Icon';
import type { ColorValue } from '@/components/basics/useColor';
import { ListRow } from '@/components/lists/ListRow';
import { LoadedList } from '@/components/lists/LoadedList';
import { EmptyState } from '@/components/states/EmptyState';
import type { Loaded } from '@/contexts/data/useLoaded';
import { formatDateTime24 } from '@/lib/time/time24';
import { colors } from '@/theme/tokens';

/**
 * Keyed by the log's action strings. An action without an entry here falls back to `OTHER_LOOKS`,
 * so a new kind still gets a row.
 */
const LOOKS: Record<string, { icon: IconName; iconColor: ColorValue }> = {
  issued: { icon: 'add-circle-outline', iconColor: 'success' },
  modified: { icon: 'create-outline', iconColor: colors.hvBlue },
  returned: { icon: 'return-down-back-outline', iconColor: colors.hvRed },
  narcotics_signed_in: { icon: 'flask-outline', iconColor: 'alert' },
  narcotics_signed_out: { icon: 'flask-outline', iconColor: 'alert' },
};
const OTHER_LOOKS = { icon: 'ellipse-outline', iconColor: colors.hvBlue } as const;

/** Who handed out and took back what. */
export function LogTab({ log }: { log: Loaded<TurnoutLogEntry[]> }) {
  // An entry without details shows its raw action as the title, and one without an actor shows
  // “Unknown”.
  return (
    <LoadedList
      {...log}
      keyOf={({ id }) => id}
      isCard
      renderItem={({ action, details, actorName, loggedAt }) => (
        <ListRow
          {...(LOOKS[action] ?? OTHER_LOOKS)}
          title={details ?? action}
          subtitle={`${actorName ?? 'Unknown'} · ${formatDateTime24(loggedAt)}`}
        />
      )}
      empty={<EmptyState icon="time-outline" title="No activity yet" />}
    />
  );
}
