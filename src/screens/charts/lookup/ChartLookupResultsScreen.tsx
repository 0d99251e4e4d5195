import { useEffectEvent, useLayoutEffect } from 'react';

import { keyOfHit, type LookupHit } from '@/api/charts/chartLookup';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Spinner } from '@/components/basics/Spinner';
import { FieldError } from '@/components/fields/FieldFrame';
import { LoadedList } from '@/components/lists/LoadedList';
import { useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { LoadingState } from '@/components/states/LoadingState';
import type { ScreenProps } from '@/lib/navigation/routes';
import { countOf } from '@/lib/text/countOf';

import type { ChartRoutes } from '../routes';
import { AuditorsOnly } from './AuditorsOnly';
import { ChartResultCard } from './ChartResultCard';
import { MissingStores } from './MissingStores';
import { useChartLookup } from './useChartLookup';

type ResultsProps = ScreenProps<ChartRoutes, 'ChartLookupResults'>;

export function ChartLookupResultsScreen(props: ResultsProps) {
  return (
    <AuditorsOnly>
      <Results {...props} />
    </AuditorsOnly>
  );
}

function Results({ route, navigation }: ResultsProps) {
  const { query } = route.params;
  const lookup = useChartLookup();
  const { results } = lookup;
  const isBusy = lookup.loadingSupabase || lookup.loadingSv3;
  const isPartial = !lookup.hasFailed && (lookup.supabaseError || lookup.sv3Error);
  const isEmpty = results.length === 0;

  const search = useEffectEvent(lookup.search);
  // The search starts before the first drawing. Otherwise the screen would first say that nothing was found.
  useLayoutEffect(() => void search(query), [query]);

  function open(hit: LookupHit) {
    if (hit.source === 'sv3') navigation.navigate('Sv3ChartDetail', { bubbleId: hit.bubbleId });
    else navigation.navigate('ChartDetail', { chartId: hit.id });
  }

  return (
    <Screen
      scroll={false}
      maxWidth={FRAME_WIDTHS.wide}
      header={
        <ScreenHeader
          title="Results"
          subtitle={isBusy ? 'Searching…' : lookup.hasFailed ? undefined : countText(results.length)}
          onBack={navigation.goBack}
        />
      }
    >
      <LoadedList
        data={isEmpty && (isBusy || lookup.hasFailed) ? undefined : results}
        failed={lookup.hasFailed}
        failedMessage="Couldn't search the charts. Check your connection and try again."
        isRefreshing={isBusy && lookup.hasFailed}
        refresh={() => void lookup.search(query)}
        columns={useColumns()}
        maxWidth={FRAME_WIDTHS.wide}
        placeholder={<LoadingState label="Searching…" />}
        keyOf={keyOfHit}
        renderItem={(hit) => <ChartResultCard item={hit} onPress={() => open(hit)} />}
        empty={<NothingFound {...lookup} />}
        footer={isEmpty ? undefined : <More {...lookup} isBusy={isBusy} />}
      >
        {isPartial ? <MissingStores {...lookup} isBusy={isBusy} /> : undefined}
      </LoadedList>
    </Screen>
  );
}

const countText = (count: number) => `${countOf(count, 'chart')} found`;

type Lookup = ReturnType<typeof useChartLookup>;

function NothingFound({ supabaseError, sv3Error }: Lookup) {
  const searched = supabaseError ? 'legacy ' : sv3Error ? 'current ' : '';
  return (
    <EmptyState
      icon="search"
      title={`No ${searched}charts found`}
      message="Try broadening your search — check spelling or remove optional filters."
    />
  );
}

function More({ hasMore, moreFailed, loadMore, isBusy }: Lookup & { isBusy: boolean }) {
  if (isBusy) return <Spinner label="Searching" style={{ height: 56 }} />;
  if (!hasMore) return null;
  return (
    <Column gap="sm">
      {moreFailed && <FieldError message="Some charts didn't load. Check your connection and try again." />}
      <Button kind="secondary" label="Load more" onPress={() => void loadMore()} />
    </Column>
  );
}
