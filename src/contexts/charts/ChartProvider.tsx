import { useQuery } from '@tanstack/react-query';
import { createContext, useContext, useEffect, useState, type ReactNode } from 'react';

import type { ChartPatch, ChartRow, NativeChart } from '@/api/charts/chart';
import { chartRecord, type ChartRecord } from '@/api/charts/reads';
import { withDeceased } from '@/api/charts/rules/chartPatch';
import { treatmentTypes } from '@/api/charts/treatments';
import { keepSeen } from '@/api/charts/uncharted';
import { loadAndKeep, queries } from '@/services/data/reads';

import { loadsWithNetwork, useFollowed, useOldSince, useReloadInFront } from '../data/useLoaded';
import { patchRecord } from './chartColumn';
import { useUnsentEntries } from './entries';
import { withUnsent, type UnsentEntry } from './unsentEntry';

export interface ChartContextValue extends Omit<ChartRecord, 'chart'> {
  /** Null until it is loaded, and for a chart that isn't there or isn't the user's to see. */
  chart: NativeChart | null;
  /**
   * The user's changes to vital signs and treatments that the server hasn't confirmed yet. `vitals` and `treatments` already
   * allow for them.
   */
  unsent: UnsentEntry[];
  /** Nothing can be shown yet. */
  isLoading: boolean;
  isRefreshing: boolean;
  /** A completed chart can't be changed until somebody reopens it. */
  isCompleted: boolean;
  /** The chart could not be read, and there is no copy to show. */
  failed: boolean;
  /** When the shown chart was loaded, if the last load failed or there is no network. */
  oldSince: Date | null;
  /**
   * Whether the chart is new enough to be changed. Forms and the completion wait for this, since an older copy is only good
   * for reading.
   */
  isFresh: boolean;
  /** Loads the chart again. If that fails, the shown copy stays and counts as old. */
  refresh: () => Promise<void>;
  /**
   * Writes columns of the chart. With `asRead`, it fails if somebody else has changed one of them since, and then writes
   * nothing.
   */
  patchChart: (patch: ChartPatch, asRead?: ChartRow) => Promise<void>;
}

const ChartContext = createContext<ChartContextValue | null>(null);

export function useChart(): ChartContextValue {
  const value = useContext(ChartContext);
  if (!value) throw new Error('useChart must be used within ChartProvider');
  return value;
}

const NOTHING: Omit<ChartRecord, 'chart'> = {
  vitals: [],
  treatments: [],
  injuries: [],
  signatures: [],
  eventTimeZone: null,
  writers: {},
};

/** A chart that was loaded this recently still counts as new when another of its screens opens. */
const READ_JUST_BEFORE_MS = 60_000;

/** One chart with its records, live, for the screens and tabs that show it. */
export function ChartProvider({ chartId, children }: { chartId: string; children: ReactNode }) {
  const read = chartRecord(chartId);
  const query = useQuery(
    {
      queryKey: read.name,
      queryFn: () => loadAndKeep(read),
      // A form that opens over the chart's screen needn't load the chart again, since that screen follows its changes.
      refetchOnMount: ({ state, observers }) =>
        observers.length < 2 || Date.now() - state.dataUpdatedAt > READ_JUST_BEFORE_MS,
      refetchOnReconnect: loadsWithNetwork(read),
    },
    queries,
  );
  useFollowed(read);
  useReloadInFront(query, read);
  useEffect(() => void fetchCatalogue(), []);
  const oldSince = useOldSince(query);
  const [openedAt] = useState(Date.now);
  const [isRefreshing, setRefreshing] = useState(false);

  async function refresh() {
    setRefreshing(true);
    await queries.refetchQueries({ queryKey: read.name, exact: true });
    setRefreshing(false);
  }

  const { data } = query;
  const chart = data?.chart;
  useEffect(() => {
    if (chart) keepSeen(chart);
  }, [chart]);
  const unsent = useUnsentEntries(chartId);
  const value: ChartContextValue = {
    ...NOTHING,
    chart: null,
    ...data,
    ...withUnsent({ ...NOTHING, ...data }, unsent),
    unsent,
    isLoading: query.isPending,
    isRefreshing,
    isCompleted: data?.chart.chartStatus === 'completed',
    failed: query.isError && data === undefined,
    oldSince,
    isFresh: Boolean(data) && !oldSince && query.dataUpdatedAt > openedAt - READ_JUST_BEFORE_MS,
    refresh,
    patchChart: (patch, asRead) => patchRecord(chartId, withDeceased(patch), asRead),
  };
  return <ChartContext value={value}>{children}</ChartContext>;
}

/** Loads the list of treatments ahead: a crew must be able to choose one without a network. */
function fetchCatalogue(): Promise<void> {
  const { name } = treatmentTypes;
  return queries.prefetchQuery({
    queryKey: name,
    queryFn: () => loadAndKeep(treatmentTypes),
    staleTime: Infinity,
  });
}
