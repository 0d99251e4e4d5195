import type { ReactNode } from 'react';

import { formatDuration } from '@/api/timesheets/duration';
import type { ProviderSummary } from '@/api/timesheets/providers';
import { countOf } from '@/lib/text/countOf';
import { firstLetters } from '@/lib/text/initials';

import { Avatar } from '../basics/Avatar';
import { Column, Row } from '../basics/Box';
import { Text } from '../basics/Text';
import { TextRoom } from '../basics/TextRoom';

interface ProviderHeadingProps {
  provider: ProviderSummary;
  entryCount: number;
  totalSeconds: number;
  /** Shown below the role. */
  children?: ReactNode;
  /** Shown below the total. */
  state?: ReactNode;
  /** Shown after the total. */
  accessory?: ReactNode;
}

/** The provider whose entries follow, with the number of entries and the total of their hours. */
export function ProviderHeading({ provider, entryCount, totalSeconds, ...parts }: ProviderHeadingProps) {
  const { name, role, photoUrl } = provider;
  return (
    <Row gap={12} pad={12}>
      <Avatar name={name} letters={firstLetters(name)} photo={photoUrl} />
      <Row fill wrap style={{ columnGap: 12 }}>
        <TextRoom gap={2} least={90}>
          <Text weight="bold" numberOfLines={2}>
            {name}
          </Text>
          <Text size="note" color="textQuiet">
            {[role, countEntries(entryCount)].filter(Boolean).join(' · ')}
          </Text>
          {parts.children}
        </TextRoom>
        <Column align="end" gap={2} style={{ marginLeft: 'auto' }}>
          <Text weight="bold">{formatDuration(totalSeconds)}</Text>
          {parts.state}
        </Column>
      </Row>
      {parts.accessory}
    </Row>
  );
}

export function countEntries(count: number): string {
  return countOf(count, 'entry', 'entries');
}
