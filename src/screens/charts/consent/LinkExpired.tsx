/*
 * Tells that the authorization link has run out and offers two ways on, a new request or an
 * override. It holds no state and leaves both to its parent.
 */
import { Button } from '@/components/basics/Button';
import { Notice } from '@/components/states/Notice';

import { OverrideLink } from './ConsentLinks';

interface LinkExpiredProps {
  onStartOver: () => void;
  onOverride: () => void;
}

export function LinkExpired({ onStartOver, onOverride }: LinkExpiredProps) {
  return (
    <Notice
      icon="warning"
      color="#f59e0b"
      title="Link Expired"
      message="The authorization link has expired. Please send a new one."
    >
      <Button label="Send New Request" onPress={onStartOver} />
      <OverrideLink onPress={onOverride} />
    </Notice>
  );
}
