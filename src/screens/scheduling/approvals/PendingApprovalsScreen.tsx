/*
 * Shows two queues behind tabs: groups of bids, loaded page by page, and trade requests, loaded as
 * one list. Queue does the loading for both and holds the picks, then spreads them into the list
 * of the active tab. Switching tabs unmounts a list, but what Queue holds stays. The lists get
 * their actions from useBidDecisions and useDecisions, which talk to the server and report the
 * outcome.
 */
import { useState } from 'react';

import { approvalGroups, pendingBidCount, pendingRequests } from '@/api/scheduling/reads';
import type { ApprovalGroup } from '@/api/scheduling/requests/pools';
import type { PendingShiftRequest } from '@/api/scheduling/requests/requests';
import { LoadedList } from '@/components/lists/LoadedList';
import { ApprovalCard } from '@/components/scheduling/ApprovalCard';
import { ApprovalGroupCard } from '@/components/scheduling/ApprovalGroupCard';
import { usePicks } from '@/components/scheduling/pool/usePicks';
import { useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { TabSelector } from '@/components/screen/TabSelector';
import { EmptyState } from '@/components/states/EmptyState';
import { useLoaded, type Loaded } from '@/contexts/data/useLoaded';
import { usePages, type LoadedPages } from '@/contexts/data/usePages';
import type { ScreenProps } from '@/lib/navigation/routes';
import { forSchedulers } from '@/components/scheduling/forSchedulers';
import { withCount } from '@/lib/text/countOf';

import type { SchedulingRoutes } from '../routes';
import { useBidDecisions, useDecisions } from './useDecisions';
import { useRequesterWorkload } from './useRequesterWorkload';

/** Providers' bids and trade requests, on which a scheduler decides. */
export const PendingApprovalsScreen = forSchedulers(Queue);

type Tab = 'bids' | 'trades';

/**
 * Has to stay a function declaration: forSchedulers receives it further up while the module is
 * evaluated, which works only because declarations are hoisted.
 */
function Queue({ navigation }: ScreenProps<SchedulingRoutes, 'PendingApprovals'>) {
  const [tab, setTab] = useState<Tab>('bids');
  // Loaded whichever tab is active, as are the trades below, so both are under way before the user
  // switches.
  const bids = usePages(approvalGroups());
  // The picks stay while the other tab is shown.
  const picks = usePicks(bids.data);
  // The total is loaded separately because bids.data covers just the pages fetched so far; its
  // length would be too low while more pages remain.
  const bidCount = useLoaded(pendingBidCount()).data;
  const trades = useLoaded(pendingRequests());
  // The same requests with their requester's workload added. The list doesn't wait for the
  // workload: the requests appear as soon as the trades are loaded, and the stats follow.
  const requests = useRequesterWorkload(trades.data);
  return (
    <Screen
      scroll={false}
      maxWidth={FRAME_WIDTHS.wide}
      header={
        <>
          <ScreenHeader title="Pending Approvals" onBack={navigation.goBack} />
          <TabSelector
            tabs={[
              { key: 'bids', label: withCount('Open Bids', bidCount) },
              { key: 'trades', label: withCount('Trade Requests', requests?.length) },
            ]}
            activeTab={tab}
            onTabPress={(key) => setTab(key as Tab)}
          />
        </>
      }
    >
      {tab === 'bids' ? <OpenBids {...bids} {...picks} /> : <TradeRequests {...trades} data={requests} />}
    </Screen>
  );
}

/**
 * The result of usePages together with that of usePicks, which Queue spreads into the props side
 * by side.
 */
type OpenBidsProps = LoadedPages<ApprovalGroup> & ReturnType<typeof usePicks>;

/**
 * What remains in loaded is the loading state and paging, which goes to the list untouched.
 */
function OpenBids({ data, picksOf, toggle, ...loaded }: OpenBidsProps) {
  // Picks and the busy state are looked up per pool, so assigning in one card leaves the others
  // usable. The picks are spread into a new array because assign takes a list of user ids.
  const { assign, isAssigning, decline } = useBidDecisions();
  return (
    <LoadedList
      {...loaded}
      data={data}
      columns={useColumns({ most: 2 })}
      maxWidth={FRAME_WIDTHS.wide}
      keyOf={({ groupKey }) => groupKey}
      renderItem={(pool) => (
        <ApprovalGroupCard
          group={pool}
          selectedUserIds={picksOf(pool)}
          onToggleSelect={(userId) => toggle(pool, userId)}
          onAssignSelected={() => assign(pool, [...picksOf(pool)])}
          isAssigning={isAssigning(pool)}
          onDeclineBidder={(userId) => decline(pool, userId)}
        />
      )}
      empty={<AllClear message="No pending shift bids." />}
    />
  );
}

/**
 * The data here is the list with workloads: Queue writes it after the spread of trades, so it
 * replaces the plain one while the loading state stays that of the trades.
 */
function TradeRequests({ data, ...loaded }: Loaded<PendingShiftRequest[]>) {
  // Both actions return a promise of whether they succeeded, which is passed on to the card. The
  // first argument of onReject is ignored, since the request is already at hand.
  const { approve, reject } = useDecisions();
  return (
    <LoadedList
      {...loaded}
      data={data}
      columns={useColumns()}
      maxWidth={FRAME_WIDTHS.wide}
      keyOf={({ requestId }) => requestId}
      renderItem={(request) => (
        <ApprovalCard
          approval={request}
          onApprove={() => approve(request)}
          onReject={(_, reason) => reject(request, reason)}
        />
      )}
      empty={<AllClear message="No pending trade requests." />}
    />
  );
}

const AllClear = ({ message }: { message: string }) => (
  <EmptyState icon="checkmark-circle-outline" title="All clear" message={message} />
);
