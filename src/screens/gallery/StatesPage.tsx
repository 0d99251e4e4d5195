import type { ReactNode } from 'react';

import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { ShiftCardSkeleton } from '@/components/shifts/ShiftCardSkeleton';
import { AccessDenied } from '@/components/states/AccessDenied';
import { DeletedMeanwhile } from '@/components/states/DeletedMeanwhile';
import { EmptyState } from '@/components/states/EmptyState';
import { ErrorBanner } from '@/components/states/ErrorBanner';
import { ErrorState } from '@/components/states/ErrorState';
import { FailedPart } from '@/components/states/FailedPart';
import { FeedPostSkeleton } from '@/components/states/FeedPostSkeleton';
import { LoadingState } from '@/components/states/LoadingState';
import { Remark } from '@/components/states/Remark';
import { Skeleton } from '@/components/states/Skeleton';

import { Example, ignore } from './Example';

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
      <Example name="ErrorBanner">
        <ErrorBanner message="Your password may have changed.">
          <Button kind="secondary" label="Reset Password" onPress={ignore} />
        </ErrorBanner>
      </Example>
      <Example name="DeletedMeanwhile">
        <DeletedMeanwhile />
      </Example>
      <Example name="Remark">
        <Remark icon="information-circle" color="accent">
          Your request goes to scheduling for approval.
        </Remark>
      </Example>
      <Example name="FailedPart">
        <FailedPart message="Couldn't load the notes." refresh={ignore} />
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
      <Example name="Skeleton">
        <Skeleton width="60%" />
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
