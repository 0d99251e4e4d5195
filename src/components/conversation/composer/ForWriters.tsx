import type { ReactNode } from 'react';

import { Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { useMayChange } from '@/contexts/session/ImpersonationProvider';
import { ONLY_LOOKING_SENTENCE } from '@/lib/text/errorText';

/**
 * Shows a field for messages only to people who may write. Administrators who see the app as somebody else read why they
 * can't.
 */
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
