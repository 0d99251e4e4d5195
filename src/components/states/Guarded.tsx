import { useNavigation } from '@react-navigation/native';
import type { ComponentType, ReactNode } from 'react';

import { useAccessGuard, type AccessTest } from '@/contexts/session/useAccessGuard';

import { Button } from '../basics/Button';
import { Screen } from '../screen/Screen';

import { AccessDenied } from './AccessDenied';
import { ErrorState } from './ErrorState';
import { LoadingState } from './LoadingState';

interface GuardedProps {
  /** The feature's name, as the user knows it. */
  feature: string;
  /** What people are told who may not use the feature. */
  message?: string;
  test: AccessTest;
  /** Drawn only for whom the test lets in. */
  children: ReactNode;
}

/** Keeps a screen to those who may use it. Everybody else is told why not, and finds a way back. */
export function Guarded({ feature, message, test, children }: GuardedProps) {
  const navigation = useNavigation();
  const { loading, allowed, unanswered, askAgain } = useAccessGuard(test);
  if (allowed) return children;
  if (!loading && !unanswered) return <AccessDenied feature={feature} message={message} />;
  return (
    <Screen>
      {loading ? <LoadingState /> : <ErrorState title="Can't reach the server" onRetry={askAgain} />}
      <Button kind="plain" label="Go Back" onPress={navigation.goBack} />
    </Screen>
  );
}

/**
 * Makes a function that limits screens to some people, for an area's `access.ts`. Other people's phones don't even request
 * what these screens show:
 *
 *     export const forRecruiters = guardedFor({ feature: 'Recruitment', test: recruits });
 *     export const CandidateListScreen = forRecruiters(CandidateList);
 */
export function guardedFor(guard: Omit<GuardedProps, 'children'>) {
  return function guarded<Props extends object>(Content: ComponentType<Props>) {
    return function GuardedScreen(props: Props) {
      return (
        <Guarded {...guard}>
          <Content {...props} />
        </Guarded>
      );
    };
  };
}
