/*
 * Shows one campaign with its performance figures and a paged list of its candidates. Three
 * separate reads feed it: the campaign, its analytics and the candidates, so the figures can fail
 * while the list still works. The campaign on display is held in local state, which starts from
 * the route parameter and is replaced by a newly loaded version or by what the editor has just
 * saved. That held version is also what the Edit button passes on.
 */
import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';

import {
  campaign as campaignOf,
  campaignAnalytics,
  campaignCandidates,
  type Campaign,
  type CampaignAnalytics,
} from '@/api/recruitment/campaigns';
import { CANDIDATE_STATUSES } from '@/api/recruitment/candidates';
import { Badge } from '@/components/basics/Badge';
import { Column, Disc, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Divider } from '@/components/basics/Divider';
import { Section, SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { TextRoom } from '@/components/basics/TextRoom';
import { LoadedList } from '@/components/lists/LoadedList';
import { Columns, useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { NoRecord } from '@/components/screen/NoRecord';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { ErrorBanner } from '@/components/states/ErrorBanner';
import { LoadingState } from '@/components/states/LoadingState';
import { useLoaded } from '@/contexts/data/useLoaded';
import { usePages } from '@/contexts/data/usePages';
import type { ScreenProps } from '@/lib/navigation/routes';
import { spacing } from '@/theme/tokens';

import { forRecruiters } from '../access';
import { CandidateCard } from '../CandidateCard';
import { getStatusColors } from '../looks';
import type { RecruitmentRoutes } from '../routes';
import { consumePendingSavedCampaign } from './savedCampaign';

export const CampaignDetailScreen = forRecruiters(CampaignDetailContent);

/** A job posting: what it says, and who has applied. */
function CampaignDetailContent({
  route,
  navigation,
}: ScreenProps<RecruitmentRoutes, 'RecruitmentCampaignDetail'>) {
  // The version on display. Its id stays the same for the life of the screen, because the
  // replacements below are for the same campaign, so the three reads keep their subject.
  const [held, setHeld] = useState(route.params.campaign);
  const stored = useLoaded(campaignOf(held.id));
  const analytics = useLoaded(campaignAnalytics(held.id));
  // The number in the list's heading is the total carried by the first candidate, not the count of
  // rows loaded so far. A loaded but empty list gives 0, and before loading the heading has no
  // number.
  const candidates = usePages(campaignCandidates(held.id));
  const columns = useColumns();
  // Until the server's version is loaded, the campaign shows as the screen before or the editor had it.
  const [shown, setShown] = useState(stored.data);
  // Copies a loaded version into the held one during rendering, once for each new object. Without
  // the comparison with shown, the state would be set on every render without end, and a version
  // just saved in the editor would be overwritten by the older loaded one.
  if (stored.data && stored.data !== shown) {
    setShown(stored.data);
    setHeld(stored.data);
  }

  // Runs whenever the screen gets focus, thus also on return from the editor. The empty dependency
  // list keeps the callback the same, so it doesn't run again with each render.
  useFocusEffect(
    useCallback(() => {
      const saved = consumePendingSavedCampaign();
      // The id is compared because the saved campaign may be another one. The function form reads
      // the current campaign, which the unchanging callback couldn't see otherwise.
      if (saved) setHeld((before) => (saved.id === before.id ? saved : before));
    }, []),
  );

  // Null means that the campaign doesn't exist, whereas undefined means that it isn't loaded yet
  // and the held version shows meanwhile. The return stands after the hooks, so their order stays
  // the same.
  if (stored.data === null) {
    return <NoRecord title="Campaign" icon="megaphone-outline" missing="Campaign not found." />;
  }
  // Undefined both while loading and if the analytics are empty. The Performance section tells
  // these apart by analytics.data: an empty list gives 'No analytics yet.', no list gives the
  // error or the loading state.
  const figures = analytics.data?.[0];
  return (
    <Screen
      scroll={false}
      maxWidth={FRAME_WIDTHS.wide}
      header={
        <ScreenHeader
          title="Campaign"
          onBack={navigation.goBack}
          rightLabel="Edit"
          onRightPress={() => navigation.navigate('RecruitmentCampaignEdit', { campaign: held })}
        />
      }
    >
      <LoadedList
        {...candidates}
        refresh={() => {
          // Replaces the refresh spread in from candidates, because the figures above the list
          // come from another read and would otherwise stay old after a pull.
          candidates.refresh();
          analytics.refresh();
        }}
        columns={columns}
        maxWidth={FRAME_WIDTHS.wide}
        isDense
        keyOf={({ id }) => id}
        renderItem={(candidate) => <CandidateCard candidate={candidate} />}
        failedTitle="Could not load campaign data."
        empty={
          <Column padX={spacing.md / 2}>
            <Text color="textSecondary">No candidates from this campaign yet.</Text>
          </Column>
        }
      >
        <Column gap="md">
          <Columns most={2}>
            <Posting campaign={held} state={figures?.stateAbbreviation || held.state || '—'} />
            <Section title="Performance">
              {figures ? (
                <Performance figures={figures} />
              ) : analytics.failed ? (
                <ErrorBanner message="Could not load campaign data. Pull to retry." />
              ) : analytics.data ? (
                <Text color="textSecondary">No analytics yet.</Text>
              ) : (
                <LoadingState />
              )}
            </Section>
          </Columns>
          <SectionTitle
            title={`Candidates${candidates.data ? ` (${candidates.data[0]?.total ?? 0})` : ''}`}
          />
        </Column>
      </LoadedList>
    </Screen>
  );
}

/**
 * The state comes in separately because the analytics may know it when the campaign doesn't; the
 * caller falls back to the campaign's own state and then to a dash.
 */
function Posting({ campaign, state }: { campaign: Campaign; state: string }) {
  const { title, status, positions, detailsAndRequirements } = campaign;
  const isClosed = status === 'Closed';
  return (
    <Card>
      <Row gap="sm" justify="between" align="start">
        <Text fill size="title" weight="bold" heading={2}>
          {title || 'Untitled campaign'}
        </Text>
        <Badge label={state} tone="info" />
      </Row>
      <Text size="label" color="textSecondary">
        {[isClosed ? 'Closed' : 'Accepting applications', positions.join(', ')].filter(Boolean).join(' · ')}
      </Text>
      {detailsAndRequirements !== '' && <Text>{detailsAndRequirements}</Text>}
    </Card>
  );
}

/** Three figures of this width fit beside each other on a phone. */
const METRIC_WIDTH = 80;

/**
 * The second row has only two figures. The empty TextRoom takes the third place, so that both line
 * up with the figures above.
 */
function Performance({ figures }: { figures: CampaignAnalytics }) {
  // Keeps the order of CANDIDATE_STATUSES and drops those with no count or 0: a status with 3
  // candidates gets a row, one with 0 doesn't. If none is left, the divider goes too.
  const reached = CANDIDATE_STATUSES.filter((status) => figures.byStatus[status]);
  return (
    <Card>
      <Row wrap gap="sm" align="start">
        <Metric label="Candidates" value={`${figures.totalCandidates}`} />
        <Metric label="Interviewed" value={`${figures.interviewsCount}`} />
        <Metric label="Onboarded" value={`${figures.onboardedCount}`} />
      </Row>
      <Row wrap gap="sm" align="start">
        <Metric label="Conversion" value={`${figures.conversionPct}%`} />
        <Metric label="Clicks" value={`${figures.clicks}`} />
        <TextRoom least={METRIC_WIDTH} />
      </Row>
      {reached.length > 0 && <Divider inset={0} />}
      {reached.map((status) => (
        <Row key={status} gap="sm" accessible>
          <Disc size={10} background={getStatusColors(status).text} />
          <Text fill size="label">
            {status}
          </Text>
          <Text size="label" weight="semiBold">
            {figures.byStatus[status]}
          </Text>
        </Row>
      ))}
    </Card>
  );
}

/**
 * The text room is accessible as a whole, so a screen reader reads the figure together with its
 * label.
 */
function Metric({ label, value }: { label: string; value: string }) {
  return (
    <TextRoom least={METRIC_WIDTH} accessible>
      <Text size="title" weight="bold">
        {value}
      </Text>
      <Text size="note" color="textSecondary">
        {label}
      </Text>
    </TextRoom>
  );
}
