import { useState } from 'react';

import {
  campaignAnalytics,
  campaigns,
  setCampaignStatus,
  type Campaign,
  type CampaignKind,
} from '@/api/recruitment/campaigns';
import { useSending } from '@/components/forms/useSending';
import { LoadedList } from '@/components/lists/LoadedList';
import { useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { TabSelector } from '@/components/screen/TabSelector';
import { EmptyState } from '@/components/states/EmptyState';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';
import { askFirst } from '@/services/ask';

import { forRecruiters } from '../access';
import type { RecruitmentRoutes } from '../routes';
import { CampaignCard } from './CampaignCard';

const TABS = [
  { key: 'active', label: 'Active' },
  { key: 'closed', label: 'Closed' },
];

export const CampaignListScreen = forRecruiters(CampaignListContent);

/** The job postings that take applications, and those that don't any more. */
function CampaignListContent({ navigation }: ScreenProps<RecruitmentRoutes, 'RecruitmentCampaigns'>) {
  const [tab, setTab] = useState<CampaignKind>('active');
  const listed = useLoaded(campaigns(tab));
  const analytics = useLoaded(campaignAnalytics()).data;
  const columns = useColumns();
  const { run } = useSending();

  function askToChange({ id, title, status }: Campaign) {
    const isOpen = status === 'Accepting';
    const verb = isOpen ? 'Close' : 'Reopen';
    askFirst(
      `${verb} this campaign?`,
      `"${title || 'Untitled'}" will ${isOpen ? 'stop accepting applications' : 'start accepting applications again'}.`,
      {
        yes: verb,
        isDestructive: isOpen,
        then: () =>
          run(
            () => setCampaignStatus(id, isOpen ? 'Closed' : 'Accepting'),
            { failureMessage: 'Could not update the campaign.' },
            id,
          ),
      },
    );
  }
  return (
    <Screen
      scroll={false}
      maxWidth={FRAME_WIDTHS.wide}
      header={
        <>
          <ScreenHeader
            title="Campaigns"
            onBack={navigation.goBack}
            rightLabel="+ New"
            onRightPress={() => navigation.navigate('RecruitmentCampaignEdit')}
          />
          <TabSelector tabs={TABS} activeTab={tab} onTabPress={(key) => setTab(key as CampaignKind)} />
        </>
      }
    >
      <LoadedList
        {...listed}
        columns={columns}
        maxWidth={FRAME_WIDTHS.wide}
        isDense
        keyOf={({ id }) => id}
        renderItem={(campaign) => (
          <CampaignCard
            campaign={campaign}
            candidateCount={analytics?.find(({ campaignId }) => campaignId === campaign.id)?.totalCandidates}
            onPress={() => navigation.navigate('RecruitmentCampaignDetail', { campaign })}
            actionLabel={campaign.status === 'Accepting' ? 'Close' : 'Reopen'}
            onAction={() => askToChange(campaign)}
          />
        )}
        failedTitle="Could not load campaigns."
        empty={<EmptyState icon="megaphone-outline" title={`No ${tab} campaigns.`} />}
      />
    </Screen>
  );
}
