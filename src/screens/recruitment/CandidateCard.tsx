/*
 * Shows one application in a list: name, status, position and state, date and campaign. A tap
 * first passes the candidate to rememberCandidate and then opens the detail screen, whose route
 * carries nothing but the id.
 */
import { useNavigation } from '@react-navigation/native';

import { rememberCandidate, type Candidate } from '@/api/recruitment/candidates';
import { formatDateShort } from '@/api/recruitment/formats';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { useTextRoom } from '@/components/basics/useTextRoom';
import { TouchableCard } from '@/components/basics/TouchableCard';

import { StatusBadge } from './StatusBadge';

interface CandidateCardProps {
  candidate: Candidate;
  /** Marks somebody who has applied more than once. */
  isDuplicate?: boolean;
}

/** One application. A tap opens its file, even if that of another application is open. */
export function CandidateCard({ candidate, isDuplicate = false }: CandidateCardProps) {
  const { navigate } = useNavigation();
  const { id, fullName, status, appliedPosition, homeState, appliedAt, campaignTitle } = candidate;
  // Missing parts are dropped before joining, so one fact alone has no dot beside it; with
  // neither, the text is "" and its line is left out.
  const facts = [appliedPosition, homeState].filter(Boolean).join(' · ');
  // The order matters: what is known of the candidate is handed over before the detail screen can
  // start to draw.
  function open() {
    rememberCandidate(candidate);
    navigate('RecruitmentCandidateDetail', { candidateId: id });
  }
  // useTextRoom is a hook called inside the markup. It must stay where every render reaches it, so
  // don't move it into a conditional part such as the one for isDuplicate. An empty name falls
  // back to "Unnamed candidate", so the card still has a heading.
  return (
    <TouchableCard onPress={open}>
      <Column gap="xs">
        <Row wrap gap="sm" justify="between">
          <Row wrap gap="xs" style={useTextRoom(130)}>
            <Text shrink size="action" weight="semiBold" numberOfLines={1}>
              {fullName || 'Unnamed candidate'}
            </Text>
            {isDuplicate && (
              <Badge capitals label="multi" accessibilityLabel="Applied more than once" tone="warning" />
            )}
          </Row>
          <StatusBadge status={status} />
        </Row>
        {facts !== '' && (
          <Text size="label" color="textSecondary" numberOfLines={1}>
            {facts}
          </Text>
        )}
        <Row wrap gap="sm" justify="between">
          <Text size="note" color="textSecondary">
            {`Applied ${formatDateShort(appliedAt)}`}
          </Text>
          {campaignTitle && (
            <Text shrink size="note" color="textSecondary" numberOfLines={1} style={{ fontStyle: 'italic' }}>
              {campaignTitle}
            </Text>
          )}
        </Row>
      </Column>
    </TouchableCard>
  );
}
