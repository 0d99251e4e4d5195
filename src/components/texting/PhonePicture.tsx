import { View } from 'react-native';

import type { SmsContact } from '@/api/texting/contacts';

import { Avatar } from '../basics/Avatar';
import { IconDisc } from '../basics/IconDisc';

interface PhonePictureProps {
  name: string;
  contact: SmsContact | null | undefined;
  size: number;
}

/** The picture of the person to whom the number belongs. It is paler if they have another number now. */
export function PhonePicture({ name, contact, size }: PhonePictureProps) {
  return (
    <View aria-hidden style={{ opacity: contact?.supersededByPhone ? 0.45 : 1 }}>
      {contact?.displayName ? (
        <Avatar name={name} photo={contact.avatarUrl} size={size} />
      ) : (
        <IconDisc icon="person" color="iconSecondary" size={size} />
      )}
    </View>
  );
}
