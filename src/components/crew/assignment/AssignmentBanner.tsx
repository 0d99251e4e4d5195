/*
 * Lays out one bordered card: an icon, a caption above a title, an optional detail line, a slot at
 * the right end of the row, and free content below it. It keeps no state, so the caller decides
 * the texts, the colour and what goes into the slots.
 */
import type { ReactNode } from 'react';

import { useStatusInk } from '@/components/basics/useColor';
import { tint } from '@/theme/tint';
import { Column, Row } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';

interface AssignmentBannerProps {
  icon: IconName;
  color: `#${string}`;
  title: string;
  /** In capitals. */
  caption: string;
  detail?: string | null;
  right?: ReactNode;
  children?: ReactNode;
}

/** One thing that a crew member must know. */
export function AssignmentBanner({
  icon,
  color,
  title,
  caption,
  detail,
  right,
  children,
}: AssignmentBannerProps) {
  // Only the icon and the caption take this ink. The border is tinted from the colour as it was
  // passed in.
  const ink = useStatusInk(color);
  return (
    <Column
      pad={12}
      gap="sm"
      background="card"
      border={tint(color, '4D')}
      radius="md"
      style={{ flexGrow: 1 }}
    >
      <Row gap={12}>
        <Icon name={icon} size={24} color={ink} />
        <Column fill>
          <Text size="caption" weight="bold" color={ink}>
            {caption}
          </Text>
          <Text size="action" weight="semiBold">
            {title}
          </Text>
          {detail && (
            <Text size="note" color="textQuiet" numberOfLines={1}>
              {detail}
            </Text>
          )}
        </Column>
        {right}
      </Row>
      {children}
    </Column>
  );
}
