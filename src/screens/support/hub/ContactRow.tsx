import { contactOf, getLocalTimeForTimezone } from '@/api/support/contacts';
import type { SupportItem } from '@/api/support/items';
import { Avatar } from '@/components/basics/Avatar';
import { Badge } from '@/components/basics/Badge';
import { pictureAddress } from '@/lib/pictureAddress';
import { useNow } from '@/lib/time/useNow';

import { NamedRow } from '../NamedRow';

interface ContactRowProps {
  item: SupportItem;
  onPress: () => void;
}

export function ContactRow({ item, onPress }: ContactRowProps) {
  const { name, initials, photo, secondLine, timezone } = contactOf(item);
  const localTime = useLocalTime(timezone);
  return (
    <NamedRow
      name={`View ${name} contact`}
      left={<Avatar name={name} letters={initials} photo={pictureAddress(photo)} />}
      title={name}
      subtitle={secondLine}
      badge={localTime && <Badge label={localTime} />}
      onPress={onPress}
    />
  );
}

/** What the clocks show where somebody lives, such as "09:05 PST". */
export function useLocalTime(timezone: string): string | undefined {
  const now = useNow(timezone !== '');
  const local = timezone ? getLocalTimeForTimezone(timezone, now) : null;
  return local ? `${local.time} ${local.abbr}`.trim() : undefined;
}
