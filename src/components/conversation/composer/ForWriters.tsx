import type { ReactNode } from 'react';

import { Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { useMayChange } from '@/contexts/session/ImpersonationProvider';
import { ONLY_LOOKING_SENTENCE } from '@/lib/text/errorText';

/** Whoever only looks on is told so, in place of what one writes with. */
export const ForWriters = ({ children }: { children: ReactNode }) =>
  useMayChange() ? (
    children
  ) : (
    <Row gap="sm" center>
      <Icon name="lock-closed" color="iconSecondary" />
      <Text shrink color="textSecondary">
        {ONLY_LOOKING_SENTENCE}
      </Text>
    </Row>
  );
