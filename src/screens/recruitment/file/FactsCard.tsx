import { StyleSheet } from 'react-native';

import type { CandidateDetail } from '@/api/recruitment/candidates';
import { formatDateShort } from '@/api/recruitment/formats';
import { Column, Row } from '@/components/basics/Box';
import { Divider } from '@/components/basics/Divider';
import { Card } from '@/components/basics/Card';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { formatPhoneNumber } from '@/lib/text/phoneNumber';
import { dial, writeMail } from '@/services/dial';
import { spacing } from '@/theme/tokens';

/** What the application tells of the candidate. */
export function FactsCard({ candidate }: { candidate: CandidateDetail }) {
  const { phone, email, homeCity, homeState } = candidate;
  const facts: [label: string, value: string | null, open?: () => Promise<void>][] = [
    ['Position', candidate.appliedPosition],
    ['Location', [homeCity, homeState].filter(Boolean).join(', ')],
    ['Applied', formatDateShort(candidate.appliedAt)],
    ['Source', candidate.source],
    ['Phone', phone && formatPhoneNumber(phone), () => dial(phone!)],
    ['Email', email, () => writeMail(email!)],
    ['Campaign', candidate.campaignTitle],
  ];
  return (
    <Card gap={0} padY="xs">
      {facts.map(([label, value, open], index) => (
        <Column key={label}>
          {index > 0 && <Divider inset={0} />}
          <Row wrap justify="between" style={{ minHeight: 44, columnGap: spacing.md }}>
            <Text capitals size="caption" weight="semiBold" color="textSecondary">
              {label}
            </Text>
            {value && open ? (
              <TextButton
                accessibilityRole="link"
                size="body"
                weight="medium"
                label={value}
                onPress={() => void open()}
                style={styles.value}
              />
            ) : (
              <Text
                shrink
                align="right"
                numberOfLines={2}
                color={value ? undefined : 'textSecondary'}
                style={styles.value}
              >
                {value || '—'}
              </Text>
            )}
          </Row>
        </Column>
      ))}
    </Card>
  );
}

const styles = StyleSheet.create({
  // The value stays at the right, even on a line of its own.
  value: { flexShrink: 1, marginLeft: 'auto' },
});
