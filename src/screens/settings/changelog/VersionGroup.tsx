/*
 * Draws one version of the changelog as a card whose heading opens and closes its entries. The
 * card holds no state: the parent says whether it is open and is told of each tap. Each entry
 * takes its badge from `categoryOf`, so label, color and icon are decided in one place.
 */
import type { ChangelogEntry, ChangelogGroup } from '@/api/changelog';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Divider } from '@/components/basics/Divider';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { formatCalendarDay } from '@/lib/time/days';
import { colors } from '@/theme/tokens';

import { categoryOf } from './categories';

interface VersionGroupProps {
  /**
   * Holds just the entries that passed the screen's filters, so the number in the heading can be
   * lower than the version's full count.
   */
  group: ChangelogGroup;
  isOpen: boolean;
  onToggle: () => void;
}

export function VersionGroup({ group: { version, entries }, isOpen, onToggle }: VersionGroupProps) {
  // A closed group doesn't render its entries at all, which keeps a long changelog light. The
  // heading is announced as expanded or collapsed through `aria-expanded`.
  return (
    <Card pad={0} gap={0}>
      <Touchable aria-expanded={isOpen} onPress={onToggle} style={{ minHeight: 56 }}>
        <Row gap="sm" padX="md">
          <Text fill size="action" weight="semiBold">{`Version ${version}`}</Text>
          <Badge tone={colors.hvRed} label={String(entries.length)} />
          <Icon name={isOpen ? 'chevron-down' : 'chevron-forward'} color="textQuiet" />
        </Row>
      </Touchable>
      {isOpen &&
        entries.map((entry) => (
          <Column key={entry.id}>
            <Divider inset={0} />
            <ChangelogEntryCard entry={entry} />
          </Column>
        ))}
    </Card>
  );
}

function ChangelogEntryCard({ entry }: { entry: ChangelogEntry }) {
  // An unknown category still gives a full look: 'misc' would be labeled "misc", in gray with a
  // price tag icon.
  const { label, color, icon } = categoryOf(entry.category);
  // Tags serve as React keys, so they need to be distinct within an entry. An entry without tags
  // gets no row for them, which would otherwise add an empty gap.
  return (
    <Column pad="md" gap="sm">
      <Row wrap gap="sm" justify="between">
        <Badge capitals icon={icon} tone={color} label={label} />
        <Text size="note" color="textQuiet">
          {formatCalendarDay(entry.date, 'Jan 5, 2026')}
        </Text>
      </Row>
      <Text weight="semiBold">{entry.title}</Text>
      <Text color="textSecondary">{entry.description}</Text>
      {entry.tags.length > 0 && (
        <Row wrap gap="xs">
          {entry.tags.map((tag) => (
            <Badge key={tag} label={`#${tag}`} />
          ))}
        </Row>
      )}
    </Column>
  );
}
