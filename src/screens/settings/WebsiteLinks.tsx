/*
 * Draws a wrapping row of links to pages of the website, with the app's name and a confidentiality
 * notice below it. Each link hands its path to `openWebsite`, so the base address isn't known
 * here.
 */
import { Fragment } from 'react';

import { Column, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { openWebsite } from '@/services/website';

/**
 * The order here is the order on screen. `path` is also the React key, so two entries must not
 * share one.
 */
const PAGES = [
  { label: 'Privacy Policy', path: '/privacy.html' },
  { label: 'Terms of Service', path: '/terms.html' },
  { label: 'Help & Support', path: '/support.html' },
];

/** Links to the firm's website and its legal texts, at the end of the settings. */
export function WebsiteLinks() {
  // A dot goes before each link except the first, so three pages get two dots and none is left at
  // either end.
  return (
    <Column align="center" gap="sm">
      <Row wrap justify="center" style={{ columnGap: 8 }}>
        {PAGES.map(({ label, path }, index) => (
          <Fragment key={path}>
            {index > 0 && <Text color="textQuiet">·</Text>}
            <TextButton
              accessibilityRole="link"
              label={label}
              size="note"
              weight="medium"
              color="textSecondary"
              onPress={() => openWebsite(path)}
            />
          </Fragment>
        ))}
      </Row>
      <Text size="note" weight="semiBold" align="center">
        Sentrova by Halvoric
      </Text>
      <Text size="caption" color="textQuiet" align="center">
        For authorized event medical staff only.{'\n'}Patient information in this app is confidential.
      </Text>
    </Column>
  );
}
