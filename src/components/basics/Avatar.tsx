import { useState } from 'react';
import { Image, StyleSheet } from 'react-native';

import { initialsOf } from '@/lib/text/initials';
import { tint } from '@/theme/tint';

import { Disc } from './Box';
import { Text } from './Text';
import { useColor } from './useColor';

interface AvatarProps {
  /** Its initials stand in for a missing photo. */
  name: string;
  /** In place of one letter of each name. */
  letters?: string;
  photo?: string | null;
  size?: number;
}

/** A person beside their name; screen readers pass over it. */
export function Avatar({ name, letters = initialsOf(name), photo, size = 44 }: AvatarProps) {
  const [broken, setBroken] = useState<string | null>(null);
  return (
    <Disc
      aria-hidden
      size={size}
      background={tint(useColor('iconSecondary'), '2A')}
      style={{ overflow: 'hidden' }}
    >
      {photo && photo !== broken ? (
        <Image source={{ uri: photo }} onError={() => setBroken(photo)} style={StyleSheet.absoluteFill} />
      ) : (
        <Text
          weight="semiBold"
          allowFontScaling={false}
          style={{ fontSize: size * 0.38, lineHeight: size * 0.5 }}
        >
          {letters}
        </Text>
      )}
    </Disc>
  );
}
