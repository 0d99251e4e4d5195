/*
 * Draws single support items, each in the form that its section uses: cards, rows that expand,
 * rows that open a link, or lines with a bullet. Each component takes one item, reads its plain
 * fields and, where needed, texts from its `metadata`, and leaves out the optional parts that are
 * empty. References and questions share one expanding row. Apart from that row's open state,
 * nothing is kept here.
 */
import { useState, type ReactNode } from 'react';

import { escalationStepsOf, textIn, textsIn } from '@/api/support/contacts';
import type { SupportItem } from '@/api/support/items';
import { Badge } from '@/components/basics/Badge';
import { Column, Disc, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { WholeWords } from '@/components/basics/WholeWords';
import { Remark } from '@/components/states/Remark';
import { openLink } from '@/services/openLink';
import { colors } from '@/theme/tokens';

interface ItemProps {
  item: SupportItem;
}

/**
 * The keys are contact methods as they stand in the metadata, which may hold other texts too. A
 * method such as `fax` has no entry and gets the icon with the dots.
 */
const CONTACT_ICONS: Partial<Record<string, IconName>> = {
  phone: 'call-outline',
  email: 'mail-outline',
  sms: 'chatbubble-outline',
};

/**
 * The hours are drawn inside the contact's row, so they show only if there is a contact value. The
 * topics depend on neither. Their keys are positions, so that a topic listed twice doesn't give
 * two equal keys.
 */
export function DepartmentCard({ item: { title, body, metadata } }: ItemProps) {
  const contact = textIn(metadata, 'contactValue');
  const hours = textIn(metadata, 'hours');
  const topics = textsIn(metadata, 'bestFor');
  return (
    <Card>
      <Text size="action" weight="bold" heading={2}>
        {title}
      </Text>
      {body && <Text color="textSecondary">{body}</Text>}
      {contact !== '' && (
        <Row gap="sm" align="start">
          <Icon
            name={CONTACT_ICONS[textIn(metadata, 'contactMethod')] ?? 'ellipsis-horizontal'}
            size={18}
            color="textSecondary"
          />
          <Column fill gap={2}>
            <WholeWords weight="medium" least="note" selectable>
              {contact}
            </WholeWords>
            {hours !== '' && (
              <Text size="note" color="textQuiet">
                {hours}
              </Text>
            )}
          </Column>
        </Row>
      )}
      {topics.length > 0 && (
        <Row wrap gap="xs">
          {topics.map((topic, index) => (
            <Badge key={index} label={topic} />
          ))}
        </Row>
      )}
    </Card>
  );
}

/**
 * A closed row cuts the subtitle to one line and an open one shows all of it. That is why a
 * subtitle alone is enough to make the row open, even without a body. With neither, the row is
 * plain text.
 */
export function ReferenceRow({ item: { title, subtitle, body } }: ItemProps) {
  return (
    <ExpandingRow
      canOpen={Boolean(body || subtitle)}
      head={(isOpen) => (
        <>
          <Text weight="medium">{title}</Text>
          {subtitle && (
            <Text size="note" color="textSecondary" numberOfLines={isOpen ? undefined : 1}>
              {subtitle}
            </Text>
          )}
        </>
      )}
    >
      {body}
    </ExpandingRow>
  );
}

/**
 * The title looks the same open or closed, so `head` ignores its argument. `canOpen` keeps its
 * default, so the row can be pressed whatever the body holds.
 */
export function FaqRow({ item: { title, body } }: ItemProps) {
  return <ExpandingRow head={() => <Text weight="medium">{title}</Text>}>{body}</ExpandingRow>;
}

interface ExpandingRowProps {
  canOpen?: boolean;
  /**
   * It is a function, so that the caller can draw both states while the state itself stays in the
   * row.
   */
  head: (isOpen: boolean) => ReactNode;
  /** The text that a tap opens below the row. */
  children: string | null;
}

function ExpandingRow({ canOpen = true, head, children }: ExpandingRowProps) {
  // Each row has its own state, so opening one doesn't close another, and a row that is mounted
  // again starts closed.
  const [isOpen, setOpen] = useState(false);
  const row = (
    <Row gap={12} padX="md" padY={12}>
      <Column fill gap={2}>
        {head(isOpen)}
      </Column>
      {canOpen && <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} color="textQuiet" />}
    </Row>
  );
  // The row is returned without the touchable around it, so it neither reacts to a tap nor reports
  // an expanded state to screen readers.
  if (!canOpen) return row;
  return (
    <>
      <Touchable aria-expanded={isOpen} onPress={() => setOpen(!isOpen)}>
        {row}
      </Touchable>
      {isOpen && children && (
        <Column background="card" padX="md" padY={12}>
          <Text selectable>{children}</Text>
        </Column>
      )}
    </>
  );
}

export function PolicyRow({ item: { title, metadata } }: ItemProps) {
  const url = textIn(metadata, 'url');
  const category = textIn(metadata, 'category');
  const row = (
    <Row gap={12} padX="md" padY={12} style={{ minHeight: 60 }}>
      <Column fill gap={2}>
        <Text weight="medium">{title}</Text>
        {category !== '' && (
          <Text size="note" color="textQuiet">
            {category}
          </Text>
        )}
      </Column>
      {url !== '' && <Icon name="open-outline" color={colors.hvRed} />}
    </Row>
  );
  // The icon and the link role depend on the same `url`, so a policy without one shows neither.
  if (!url) return row;
  return (
    <Touchable
      accessibilityRole="link"
      accessibilityLabel={title}
      onPress={() => void openLink(addressOf(url))}
    >
      {row}
    </Touchable>
  );
}

/** Adds the beginning that people leave out, as in "sentrova.com/heat". */
const addressOf = (url: string) => (/^\w+:/.test(url) ? url : `https://${url}`);

/**
 * The row is aligned at its top and the bullet is moved down by 7, so that it stays beside the
 * first line when the title wraps.
 */
export function ChecklistItem({ item: { title, subtitle } }: ItemProps) {
  return (
    <Row gap={12} align="start">
      <Disc size={8} background={colors.hvRed} style={{ marginTop: 7 }} />
      <Column fill gap={2}>
        <Text>{title}</Text>
        {subtitle && (
          <Text size="note" color="textSecondary">
            {subtitle}
          </Text>
        )}
      </Column>
    </Row>
  );
}

/**
 * The steps are numbered by their position, so the first one, at index 0, shows 1. The numbers
 * don't grow with the system's text size, because the disc around them has a fixed size of 24.
 */
export function EscalationCard({ item }: ItemProps) {
  const whoToCall = textIn(item.metadata, 'whoToCall');
  return (
    <Card gap={12}>
      <Text size="action" weight="bold" heading={2}>
        {item.title}
      </Text>
      {escalationStepsOf(item).map((step, index) => (
        <Row key={index} gap={12} align="start">
          <Disc size={24} background={colors.hvRed}>
            <Text size="note" weight="bold" color={colors.white} allowFontScaling={false}>
              {index + 1}
            </Text>
          </Disc>
          <Text fill>{step}</Text>
        </Row>
      ))}
      {whoToCall !== '' && (
        <Remark isStrong icon="call" color={colors.hvRed}>
          {whoToCall}
        </Remark>
      )}
    </Card>
  );
}
