import { Button } from '../basics/Button';
import type { IconName } from '../basics/Icon';
import { Notice } from './Notice';

interface EmptyStateProps {
  icon?: IconName;
  title: string;
  /** What would bring something here. */
  message?: string;
  action?: { label: string; busy?: boolean; onPress: () => void };
}

/** A list without anything in it. */
export function EmptyState({ icon = 'file-tray-outline', title, message, action }: EmptyStateProps) {
  return (
    <Notice icon={icon} title={title} message={message}>
      {action && <Button kind="secondary" {...action} />}
    </Notice>
  );
}
