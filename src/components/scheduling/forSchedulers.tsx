import type { ComponentType } from 'react';

import { Guarded } from '@/components/states/Guarded';
import type { AccessTest } from '@/contexts/session/useAccessGuard';

const schedules: AccessTest = ({ scheduling }, level) => level >= 3 && scheduling;

/** The screen for those who staff events. Nobody else's phone asks for what it shows. */
export function forSchedulers<Props extends object>(Content: ComponentType<Props>) {
  return function SchedulersScreen(props: Props) {
    return (
      <Guarded feature="Scheduling" test={schedules}>
        <Content {...props} />
      </Guarded>
    );
  };
}
