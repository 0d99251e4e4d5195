import { useState } from 'react';
import { Image, StyleSheet } from 'react-native';

import { initialsOf } from '@/lib/text/initials';
import { tint } from '@/theme/tint';

import { Disc } from './Box';
import { Text } from './Text';
import { useColor } from './useColor';

interface AvatarProps {
  /** The person's initials stand in for a missing photo. */
  name: string;
  /** Shown in place of the initials that the name gives. */
  letters?: string;
  photo?: string | null;
  size?: number;
}

/** A person's photo, or their initials. Screen readers pass over it. */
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
