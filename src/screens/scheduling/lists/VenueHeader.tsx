/*
 * Draws the line of one venue, with its name, the number of its drafts and a button to publish
 * them. It keeps no state: the fold and the progress come in as props, and taps go out through the
 * callbacks.
 */
import type { UnpublishedVenueGroup } from '@/api/scheduling/shifts/drafts';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { WholeWords } from '@/components/basics/WholeWords';
import { Touchable } from '@/components/basics/Touchable';
import { countOf } from '@/lib/text/countOf';

interface VenueHeaderProps {
  group: UnpublishedVenueGroup;
  isExpanded: boolean;
  isPublishing: boolean;
  onToggle: () => void;
  /**
   * Called by the button alone, which lies outside the area that folds the venue. Its accessible
   * name contains the venue, since the visible label is the same in each header.
   */
  onPublish: () => void;
}

/** The header above a venue's drafts. A tap collapses or expands them. */
export function VenueHeader({ group, isExpanded, isPublishing, onToggle, onPublish }: VenueHeaderProps) {
  const { venueName, shifts } = group;
  // The side with the name grows by 1000 and the button's by 1, so on a shared line nearly all
  // free space goes to the name. Once wrapped, the button has no rival for the space of its line.
  return (
    <Card isRow wrap gap={12} justify="between">
      <Touchable
        aria-expanded={isExpanded}
        onPress={onToggle}
        style={{ flexGrow: 1000, flexShrink: 1, flexBasis: 160, minHeight: 56 }}
      >
        <Row gap="sm">
          <Icon name={isExpanded ? 'chevron-down' : 'chevron-forward'} color="textQuiet" />
          <Column fill gap={2}>
            <WholeWords size="action" weight="bold">
              {venueName}
            </WholeWords>
            <Text size="label" weight="semiBold" color="alert">
              {countOf(shifts.length, 'draft')}
            </Text>
          </Column>
        </Row>
      </Touchable>
      {/* If the button has a line of its own, it takes the full width. */}
      <Column style={{ flexGrow: 1 }}>
        <Button
          label={isPublishing ? 'Publishing…' : 'Publish all'}
          accessibilityLabel={`Publish all at ${venueName}`}
          disabled={isPublishing}
          onPress={onPublish}
        />
      </Column>
    </Card>
  );
}
