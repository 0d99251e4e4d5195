import type { ReactNode } from 'react';

import type { TextSize } from '@/theme/typography';

import { Column } from '../basics/Box';
import type { IconName } from '../basics/Icon';
import { IconDisc } from '../basics/IconDisc';
import { Text } from '../basics/Text';
import type { ColorValue } from '../basics/useColor';

interface NoticeProps {
  icon: IconName;
  color?: ColorValue;
  title: string;
  titleSize?: TextSize;
  message?: string;
  /** What the user can do about it, such as a button. */
  children?: ReactNode;
}

/** Takes the place of content that isn't there, and says why. */
export function Notice({
  icon,
  color = 'iconSecondary',
  title,
  titleSize = 'heading',
  message,
  children,
}: NoticeProps) {
  return (
    <Column aria-live="polite" center pad="xl" gap="md" style={{ flexGrow: 1 }}>
      <IconDisc icon={icon} color={color} size={76} />
      <Column gap="sm" style={{ width: '100%', maxWidth: 420 }}>
        <Text size={titleSize} weight="bold" align="center" heading={2}>
          {title}
        </Text>
        {message ? (
          <Text color="textSecondary" align="center">
            {message}
          </Text>
        ) : null}
      </Column>
      {children}
    </Column>
  );
}
