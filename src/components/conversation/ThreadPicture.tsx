import { Image } from 'expo-image';

import { colors } from '@/theme/tokens';
import { tint } from '@/theme/tint';

import { Disc } from '../basics/Box';
import { Icon, type IconName } from '../basics/Icon';
import { useColor } from '../basics/useColor';

import { isImageUrl } from './people';
import type { ThreadDetail } from './types';

interface ThreadPictureProps {
  thread: Pick<ThreadDetail, 'icon' | 'chartId'>;
  /** Where the thread has no picture. */
  icon: IconName;
  size: number;
}

/** The picture or the icon of a conversation of several people. */
export function ThreadPicture({ thread, icon, size }: ThreadPictureProps) {
  const color = thread.chartId ? colors.hvRed : 'primary';
  const background = tint(useColor(color), '22');
  if (!thread.chartId && isImageUrl(thread.icon)) {
    return (
      <Image
        aria-hidden
        source={{ uri: thread.icon }}
        style={{ width: size, height: size, borderRadius: size / 2, backgroundColor: background }}
      />
    );
  }
  return (
    <Disc size={size} background={background}>
      <Icon name={icon} size={size * 0.55} color={color} />
    </Disc>
  );
}
