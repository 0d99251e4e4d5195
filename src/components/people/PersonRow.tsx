/*
 * Draws one person as a row with picture, name and note, and hands the whole person back when
 * tapped, so that the caller can go on to show them without another request.
 */
import type { ChatUserSummary } from '@/api/chat/types';

import { Badge } from '../basics/Badge';
import { Icon, type IconName } from '../basics/Icon';
import { PersonPicture } from '../conversation/PersonPicture';
import { ListRow } from '../lists/ListRow';

interface PersonRowProps {
  person: ChatUserSummary;
  note?: string;
  /** Shows what a tap does. */
  icon: IconName;
  onPress: (person: ChatUserSummary) => void;
}

/** Somebody whom a search offers. */
export function PersonRow({ person, note, icon, onPress }: PersonRowProps) {
  // `unreached` is both the condition for the badge and its label.
  const { displayName, avatarUrl, unreached } = person;
  return (
    <ListRow
      left={<PersonPicture name={displayName} avatarUrl={avatarUrl} size={40} />}
      title={displayName}
      subtitle={note}
      badge={unreached && <Badge icon="warning" label={unreached} tone="alert" />}
      right={<Icon name={icon} size={24} color="accent" />}
      onPress={() => onPress(person)}
    />
  );
}
