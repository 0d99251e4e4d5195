/*
 * Lists people with several applications, one card per email address, and lets a recruiter search
 * them. The text typed passes through useSearchPause into the query for duplicateGroups, whose
 * pages fill the list. Each card shows its group's applications as rows, and a tap on a row goes
 * back up through onOpen to open, which leads to that candidate's detail screen.
 */
import { useState } from 'react';

import { rememberCandidate } from '@/api/recruitment/candidates';
import { formatDateShort } from '@/api/recruitment/formats';
import { duplicateGroups, type DuplicateApplication, type DuplicateGroup } from '@/api/recruitment/pipeline';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Divider } from '@/components/basics/Divider';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { TextRoom } from '@/components/basics/TextRoom';
import { Touchable } from '@/components/basics/Touchable';
import { ChoiceSearch } from '@/components/lists/ChoiceList';
import { LoadedList } from '@/components/lists/LoadedList';
import { useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { usePages } from '@/contexts/data/usePages';
import { useSearchPause } from '@/contexts/data/useSearchPause';
import type { ScreenProps } from '@/lib/navigation/routes';
import { countOf } from '@/lib/text/countOf';
import { spacing } from '@/theme/tokens';

import { forRecruiters } from './access';
import type { RecruitmentRoutes } from './routes';
import { StatusBadge } from './StatusBadge';

/**
 * The content is wrapped before its definition, which works because function declarations are
 * hoisted.
 */
export const DuplicateCandidatesScreen = forRecruiters(DuplicateCandidatesContent);

/** The people who have applied more than once, with all their applications. */
function DuplicateCandidatesContent({ navigation }: ScreenProps<RecruitmentRoutes, 'RecruitmentDuplicates'>) {
  const [text, setText] = useState('');
  // The paused text is the only input of the query, so a new search means another set of pages.
  // The field itself is bound to text and follows each key at once.
  const groups = usePages(duplicateGroups(useSearchPause(text)));
  const columns = useColumns({ most: 2 });
  // The total is read from the first group, as it comes with the groups and not beside them. An
  // empty result has no first group and so counts as 0. The line with the count waits for data, so
  // this 0 isn't shown while the first page is still loading.
  const total = groups.data?.[0]?.total ?? 0;

  // Passes on just the three fields that are taken from the application here, where CandidateCard
  // passes a whole candidate. The name may be null in a duplicate but is handed over as text,
  // hence the "". As on the card, this comes before the navigation.
  function open({ id, fullName, status }: DuplicateApplication) {
    rememberCandidate({ id, fullName: fullName ?? '', status });
    navigation.navigate('RecruitmentCandidateDetail', { candidateId: id });
  }
  // Groups are keyed by email, so an address must not occur in two groups of the list. The search
  // field stands outside LoadedList, while the count is its child.
  return (
    <Screen
      scroll={false}
      maxWidth={FRAME_WIDTHS.wide}
      header={<ScreenHeader title="Multiple Applications" onBack={navigation.goBack} />}
    >
      <ChoiceSearch placeholder="Search by email or name" text={text} onChangeText={setText} />
      <LoadedList
        {...groups}
        columns={columns}
        maxWidth={FRAME_WIDTHS.wide}
        isDense
        keyOf={({ email }) => email}
        renderItem={(group) => <GroupCard group={group} onOpen={open} />}
        failedTitle="Could not load duplicates."
        empty={<EmptyState icon="copy-outline" title="No repeat applicants found" />}
      >
        {groups.data && (
          <Text size="label" color="textSecondary" aria-live="polite">
            {countOf(total, 'group')}
          </Text>
        )}
      </LoadedList>
    </Screen>
  );
}

interface GroupCardProps {
  group: DuplicateGroup;
  onOpen: (application: DuplicateApplication) => void;
}

/**
 * The heading is the name on the first application, trimmed; a name that is null or only spaces
 * gives way to the email, which then appears twice. The badge shows the group's own count, not the
 * number of rows. Each row is bound to its application here, so ApplicationRow needs no id to
 * report a tap.
 */
function GroupCard({ group: { email, count, candidates }, onOpen }: GroupCardProps) {
  return (
    <Card gap="xs">
      <Row gap="sm" justify="between">
        <Text fill size="action" weight="semiBold" numberOfLines={1}>
          {candidates[0]?.fullName?.trim() || email}
        </Text>
        <Badge label={`${count}×`} accessibilityLabel={`${count} applications`} tone="warning" />
      </Row>
      <Text size="label" color="textSecondary" numberOfLines={1}>
        {email}
      </Text>
      {candidates.map((application) => (
        <Column key={application.id}>
          <Divider inset={0} />
          <ApplicationRow application={application} onPress={() => onOpen(application)} />
        </Column>
      ))}
    </Card>
  );
}

/**
 * The row doesn't repeat the person's name, since the card's heading gives it; it shows what sets
 * one application apart from the next.
 */
function ApplicationRow({
  application,
  onPress,
}: {
  application: DuplicateApplication;
  onPress: () => void;
}) {
  // The origin is the first of campaign, source and "Direct application" that isn't empty. With
  // the state "TX", no campaign and the source "Referral" the upper line reads "TX · Referral";
  // without a state it is just "Referral". The lower line drops a missing position in the same
  // way, so neither begins with a dot.
  const { homeState, campaignTitle, source, appliedPosition, appliedAt, status } = application;
  return (
    <Touchable onPress={onPress} style={{ minHeight: 56, paddingVertical: spacing.sm }}>
      <Row gap="sm">
        <Row fill wrap gap="sm">
          <TextRoom>
            <Text size="label">
              {[homeState, campaignTitle || source || 'Direct application'].filter(Boolean).join(' · ')}
            </Text>
            <Text size="note" color="textSecondary">
              {[appliedPosition, formatDateShort(appliedAt)].filter(Boolean).join(' · ')}
            </Text>
          </TextRoom>
          <StatusBadge status={status} />
        </Row>
        <Icon name="chevron-forward" color="textQuiet" />
      </Row>
    </Touchable>
  );
}
