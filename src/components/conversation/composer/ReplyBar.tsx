import { Column, Row } from '@/components/basics/Box';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { useColor } from '@/components/basics/useColor';

import type { ReplyTarget } from '../types';

interface ReplyBarProps {
  target: ReplyTarget;
  onClose?: () => void;
}

/** Which message is being answered. */
export function ReplyBar({ target, onClose }: ReplyBarProps) {
  const borderLeftColor = useColor('primary');
  return (
    <Row gap="sm" style={{ borderLeftWidth: 3, borderLeftColor, paddingLeft: 10 }}>
      <Column fill>
        <Text size="note" weight="semiBold">
          {`Replying to ${target.senderName}`}
        </Text>
        <Text size="note" color="textMuted" numberOfLines={1}>
          {target.text}
        </Text>
      </Column>
      <IconButton icon="close" label="Stop replying" onPress={() => onClose?.()} />
    </Row>
  );
}
