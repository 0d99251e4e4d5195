import type { ChatUserSummary } from '@/api/chat/types';

import { Icon, type IconName } from '../basics/Icon';
import { PersonPicture } from '../conversation/PersonPicture';
import { ListRow } from '../lists/ListRow';

interface PersonRowProps {
  person: ChatUserSummary;
  /** What a tap does. */
  icon: IconName;
  onPress: (person: ChatUserSummary) => void;
}

/** Somebody whom a search has found. */
export function PersonRow({ person, icon, onPress }: PersonRowProps) {
  const { displayName, avatarUrl } = person;
  return (
    <ListRow
      left={<PersonPicture name={displayName} avatarUrl={avatarUrl} size={40} />}
      title={displayName}
      right={<Icon name={icon} size={24} color="accent" />}
      onPress={() => onPress(person)}
    />
  );
}
