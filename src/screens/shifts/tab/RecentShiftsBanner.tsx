import { useState } from 'react';

import { explainRecentShift, type RecentShiftEntry } from '@/api/shifts/recent';
import { Column, Row } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import { IconDisc } from '@/components/basics/IconDisc';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { Touchable } from '@/components/basics/Touchable';
import { useColor, type ColorValue } from '@/components/basics/useColor';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { useServerNow } from '@/contexts/data/useServerNow';
import { radii, spacing } from '@/theme/tokens';

const SHOWN_AT_FIRST = 3;

const LOOKS: Record<RecentEntry['variant'], { heading: string; icon: IconName; color: ColorValue }> = {
  incomplete: { heading: 'Incomplete shifts', icon: 'alert-circle', color: 'alert' },
  equipment: { heading: 'Equipment still out', icon: 'radio', color: 'alert' },
  completed: { heading: 'Recently completed', icon: 'checkmark-done', color: 'iconSecondary' },
};

/** An event that is over, but whose equipment isn't all returned. The user has worked there or handed equipment out. */
interface MissingEquipment {
  variant: 'equipment';
  eventId: string;
  eventName: string;
}

export type RecentEntry = RecentShiftEntry | MissingEquipment;

interface RecentShiftsBannerProps {
  /** Missing equipment first, then the shifts, the newest first. */
  entries: RecentEntry[];
  onPress: (entry: RecentEntry) => void;
}

/** Reminds the user of shifts without a check-out, shifts that have just ended, and missing equipment. */
export function RecentShiftsBanner({ entries, onPress }: RecentShiftsBannerProps) {
  const [isExpanded, setExpanded] = useState(false);
  const now = useServerNow();
  const shown = isExpanded ? entries : entries.slice(0, SHOWN_AT_FIRST);
  const hidden = entries.length - shown.length;
  if (entries.length === 0) return null;
  return (
    <Column gap="sm">
      {shown.map((entry, index) => (
        <Column gap="sm" key={entry.variant === 'equipment' ? entry.eventId : entry.shift.shiftId}>
          {entry.variant !== shown[index - 1]?.variant && (
            <SectionTitle title={LOOKS[entry.variant].heading} />
          )}
          <Entry entry={entry} now={now} onPress={() => onPress(entry)} />
        </Column>
      ))}
      {hidden > 0 && (
        <TextButton
          label={`+${hidden} more`}
          accessibilityLabel={`Show ${hidden} more recent shifts`}
          onPress={() => setExpanded(true)}
        />
      )}
    </Column>
  );
}

interface EntryProps {
  entry: RecentEntry;
  now: number;
  onPress: () => void;
}

function Entry({ entry, now, onPress }: EntryProps) {
  const { heading, icon, color } = LOOKS[entry.variant];
  const [eventName, explanation] =
    entry.variant === 'equipment'
      ? [entry.eventName, 'Collect it, then mark it returned in the Turnout Roster']
      : [entry.shift.eventName, explainRecentShift(entry, now)];
  const backgroundColor = useColor('surface');
  const borderLeftColor = useColor(color);
  return (
    <Touchable
      accessibilityLabel={`${heading}: ${eventName}`}
      onPress={onPress}
      style={{
        backgroundColor,
        borderLeftColor,
        borderLeftWidth: 5,
        borderRadius: radii.md,
        padding: spacing.md,
      }}
    >
      <Row gap={12}>
        <IconDisc icon={icon} color={color} size={40} />
        <Column fill gap={2}>
          <Text weight="semiBold" numberOfLines={1}>
            {eventName}
          </Text>
          <Text size="label" color="textSecondary">
            {explanation}
          </Text>
        </Column>
        <Icon name="chevron-forward" color="textQuiet" />
      </Row>
    </Touchable>
  );
}
