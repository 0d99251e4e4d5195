/*
 * Draws one campaign as a card that opens it, with an optional text button for a second action.
 * The title area and the surrounding card call the same onPress, while the button calls only its
 * own handler. The card holds no state: what it shows comes from its props.
 */
import { Pressable } from 'react-native';

import type { Campaign } from '@/api/recruitment/campaigns';
import { formatDateShort } from '@/api/recruitment/formats';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Text } from '@/components/basics/Text';
import { useTextRoom } from '@/components/basics/useTextRoom';
import { TextButton } from '@/components/basics/TextButton';
import { Touchable } from '@/components/basics/Touchable';
import { countOf } from '@/lib/text/countOf';
import { spacing } from '@/theme/tokens';

interface CampaignCardProps {
  campaign: Campaign;
  /** Missing while it isn't known. */
  candidateCount?: number;
  onPress: () => void;
  /**
   * The button appears only if both the label and onAction are given; one alone shows nothing.
   */
  actionLabel?: string;
  onAction?: () => void;
}

export function CampaignCard({
  campaign,
  candidateCount,
  onPress,
  actionLabel,
  onAction,
}: CampaignCardProps) {
  const { title, state, positions, clicks, createdDate, status } = campaign;
  // Parts that don't apply become false or empty and are filtered out before joining, so no stray
  // separator appears. The count is compared with undefined because 0 is a known count, which a
  // plain truth test would drop.
  const facts = [
    candidateCount !== undefined && countOf(candidateCount, 'candidate'),
    countOf(clicks, 'click'),
    createdDate && formatDateShort(createdDate),
  ];
  // The outer Pressable is hidden from accessibility and the tab order, since otherwise the same
  // action would be offered twice.
  return (
    // A tap beside the title opens the card too, even with gloves on. Screen readers and keyboards use the title.
    <Pressable onPress={onPress} accessible={false} tabIndex={-1}>
      <Card gap={0} style={{ paddingBottom: spacing.xs }}>
        <Touchable onPress={onPress}>
          <Column gap="xs">
            <Row wrap gap="sm" justify="between">
              <Text size="action" weight="semiBold" numberOfLines={2} style={useTextRoom(130)}>
                {title || 'Untitled campaign'}
              </Text>
              {status === 'Closed' && <Badge label="Closed" />}
              {state !== '' && <Badge label={state} tone="info" />}
            </Row>
            {positions.length > 0 && (
              <Text size="label" color="textSecondary" numberOfLines={1}>
                {positions.join(', ')}
              </Text>
            )}
          </Column>
        </Touchable>
        <Row gap="sm" justify="between">
          <Text shrink size="note" color="textSecondary">
            {facts.filter(Boolean).join(' · ')}
          </Text>
          {actionLabel && onAction && (
            <TextButton
              label={actionLabel}
              accessibilityLabel={`${actionLabel} ${title || 'Untitled campaign'}`}
              size="label"
              onPress={onAction}
            />
          )}
        </Row>
      </Card>
    </Pressable>
  );
}
