import type { ReactNode } from 'react';

import { AccessDenied } from '../../components/AccessDenied';
import { Column } from '../../components/Box';
import { EmptyState } from '../../components/EmptyState';
import { ErrorState } from '../../components/ErrorState';
import { FeedPostSkeleton } from '../../components/FeedPostSkeleton';
import { LoadingState } from '../../components/LoadingState';
import { ShiftCardSkeleton } from '../../components/ShiftCardSkeleton';
import { Example } from './Example';

export function StatesPage() {
  return (
    <>
      <Example name="EmptyState">
        <Frame>
          <EmptyState
            icon="calendar-outline"
            title="No shifts this week"
            message="New shifts show here as soon as they open in your states."
            action={{ label: 'See open shifts', onPress: ignore }}
          />
        </Frame>
      </Example>
      <Example name="ErrorState">
        <Frame>
          <ErrorState onRetry={ignore} />
        </Frame>
      </Example>
      <Example name="LoadingState">
        <Frame>
          <LoadingState label="Loading crew" />
        </Frame>
      </Example>
      <Example name="AccessDenied">
        <Frame>
          <AccessDenied feature="Scheduling" />
        </Frame>
      </Example>
      <Example name="ShiftCardSkeleton">
        <ShiftCardSkeleton />
      </Example>
      <Example name="FeedPostSkeleton">
        <FeedPostSkeleton />
      </Example>
    </>
  );
}

function Frame({ children }: { children: ReactNode }) {
  return (
    <Column border radius="md" style={{ minHeight: 280, overflow: 'hidden' }}>
      {children}
    </Column>
  );
}

function ignore() {}
