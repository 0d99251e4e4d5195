import { Button } from '../basics/Button';
import type { IconName } from '../basics/Icon';
import { Notice } from './Notice';

interface EmptyStateProps {
  icon?: IconName;
  title: string;
  message?: string;
  action?: { label: string; busy?: boolean; onPress: () => void };
}

/** Takes the place of a list that has no items, or of a record that doesn't exist. */
export function EmptyState({ icon = 'file-tray-outline', title, message, action }: EmptyStateProps) {
  return (
    <Notice icon={icon} title={title} message={message}>
      {action && <Button kind="secondary" {...action} />}
    </Notice>
  );
}
