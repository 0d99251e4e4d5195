import { Card } from '@/components/basics/Card';

import { Column, Row } from '../basics/Box';
import { Skeleton } from './Skeleton';

/** Takes the place of a post in the feed that is still loading. */
export function FeedPostSkeleton() {
  return (
    <Card aria-hidden gap="md">
      <Row gap="sm">
        <Skeleton width={36} height={36} borderRadius={18} />
        <Column gap={6}>
          <Skeleton width={100} height={14} />
          <Skeleton width={60} height={10} />
        </Column>
      </Row>
      <Column gap="sm">
        <Skeleton width="90%" height={14} />
        <Skeleton width="65%" height={14} />
      </Column>
      <Skeleton height={200} borderRadius={12} />
      <Row gap="lg">
        <Skeleton width={50} />
        <Skeleton width={60} />
        <Skeleton width={45} />
      </Row>
    </Card>
  );
}

export function FeedSectionSkeleton() {
  return (
    <Column gap="md">
      <FeedPostSkeleton />
      <FeedPostSkeleton />
    </Column>
  );
}
