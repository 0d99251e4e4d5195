/*
 * Fills a tinted box with a thread's picture, its letters or an icon, whichever comes first,
 * except that a patient's initials go before any picture. Shape and color both follow from
 * `isAccented`. The whole is hidden from screen readers, so whatever surrounds it has to name the
 * conversation.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';

import type { ChatThread } from '@/api/chat/types';
import { Column } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { useColor } from '@/components/basics/useColor';
import { getInitials, isImageUrl, isOnline } from '@/components/conversation/people';
import { OnlineDot } from '@/components/conversation/PersonPicture';
import { getThreadIcon } from '@/components/conversation/threadLooks';
import { RemoteImage } from '@/components/pictures/RemoteImage';
import { pictureAddress } from '@/lib/pictureAddress';
import { tint } from '@/theme/tint';
import { colors, radii } from '@/theme/tokens';

import { typeOf } from '../conversationOf';

interface ThreadAvatarProps {
  thread: ChatThread;
  /**
   * The side of the box, from which the content is scaled: 48 gives an icon of 24 and letters of
   * 17.28, which ignore the system's font scaling so that they can't outgrow the box.
   */
  size: number;
  /** Draws groups as red circles too, as people and patients always are. Otherwise they are gray squares. */
  isRound?: boolean;
  /**
   * Has an effect only in direct messages, and there only if `lastSeenAt` counts as online.
   */
  showsOnline?: boolean;
  /** Marks private groups that have no icon with a lock, for places where no words say that they are private. */
  showsLock?: boolean;
}

export function ThreadAvatar({ thread, size, isRound, showsOnline, showsLock }: ThreadAvatarProps) {
  const { type, isGroup, name, icon, avatarUrl, chartPatientInitials, lastSeenAt } = thread;
  // A direct message can also be a group; it then gets the gray square unless `isRound` is set.
  const isPerson = type === 'dms' && !isGroup;
  const isAccented = isRound || isPerson || Boolean(chartPatientInitials);
  const color = isAccented ? colors.hvRed : 'textSecondary';
  const background = tint(useColor(color), '22');
  // Keeps the address that failed instead of a flag, so a thread that gets another picture has it
  // tried without any reset.
  const [broken, setBroken] = useState<string>();

  // Outside direct messages, `icon` may hold the address of an image. If it doesn't, there is no
  // picture and `glyph` may be drawn.
  const picture = type === 'dms' ? pictureAddress(avatarUrl) : isImageUrl(icon) ? icon : undefined;
  const isLocked = showsLock && type === 'events' && thread.channelType === 'private' && !thread.chartId;
  const glyph = isLocked && !icon ? 'lock-closed' : getThreadIcon({ ...thread, type: typeOf(thread) });
  // Groups and channels get letters only from a patient's initials, never from their name.
  const letters = chartPatientInitials ?? (type === 'dms' ? getInitials(name) : undefined);
  return (
    <View aria-hidden style={{ width: size, height: size }}>
      <Column
        center
        background={background}
        style={{
          width: size,
          height: size,
          borderRadius: isAccented ? size / 2 : radii.sm,
          overflow: 'hidden',
        }}
      >
        {picture && picture !== broken && !chartPatientInitials ? (
          <RemoteImage uri={picture} onError={() => setBroken(picture)} style={StyleSheet.absoluteFill} />
        ) : letters ? (
          <Text
            weight="semiBold"
            color={color}
            allowFontScaling={false}
            style={{ fontSize: size * 0.36, lineHeight: size * 0.5 }}
          >
            {letters}
          </Text>
        ) : (
          <Icon name={glyph} size={size * 0.5} color={color} />
        )}
      </Column>
      {showsOnline && type === 'dms' && isOnline(lastSeenAt) && <OnlineDot size={Math.max(10, size / 4)} />}
    </View>
  );
}
