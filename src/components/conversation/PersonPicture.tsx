import { View } from 'react-native';

import { pictureAddress } from '@/lib/pictureAddress';

import { Avatar } from '../basics/Avatar';
import { useColor, type ColorValue } from '../basics/useColor';

import { getInitials, isOnline } from './people';

interface PersonPictureProps {
  name: string;
  avatarUrl?: string | null;
  /** When the person was last seen. It marks people who are online; without it, nobody is marked. */
  lastSeenAt?: string | null;
  size: number;
}

export function PersonPicture({ name, avatarUrl, lastSeenAt, size }: PersonPictureProps) {
  return (
    <View>
      <Avatar name={name} letters={getInitials(name)} photo={pictureAddress(avatarUrl)} size={size} />
      {isOnline(lastSeenAt) && <OnlineDot size={Math.max(10, size / 4)} />}
    </View>
  );
}

/** A dot in the corner of a person's picture. In its usual color it says that they are online. */
export function OnlineDot({ size, color = 'success' }: { size: number; color?: ColorValue }) {
  const backgroundColor = useColor(color);
  const borderColor = useColor('background');
  return (
    <View
      testID="online"
      style={{
        position: 'absolute',
        right: -2,
        bottom: -2,
        width: size,
        height: size,
        borderRadius: size / 2,
        borderWidth: 2,
        borderColor,
        backgroundColor,
      }}
    />
  );
}
