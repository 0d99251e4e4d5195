import { useQuery } from '@tanstack/react-query';
import { createContext, useContext, useEffect, useState, type ReactNode } from 'react';

import type { ChartPatch, ChartRow, NativeChart } from '@/api/charts/chart';
import { chartRecord, type ChartRecord } from '@/api/charts/reads';
import { withDeceased } from '@/api/charts/rules/chartPatch';
import { treatmentTypes } from '@/api/charts/treatments';
import { loadAndKeep, queries } from '@/services/data/reads';

import { loadsWithNetwork, useFollowed, useOldSince, useReloadInFront } from '../data/useLoaded';
import { patchRecord } from './chartColumn';
import { useUnsentEntries } from './entries';
import { withUnsent, type UnsentEntry } from './unsentEntry';

export interface ChartContextValue extends Omit<ChartRecord, 'chart'> {
  /** Null before the first load, and for a chart that isn't there or isn't the user's to see. */
  chart: NativeChart | null;
  /** What the user has documented and the server doesn't have yet. It shows with the rest. */
  unsent: UnsentEntry[];
  /** Nothing can be shown yet. */
  isLoading: boolean;
  isRefreshing: boolean;
  /** Read-only until somebody opens it again. */
  isCompleted: boolean;
  /** The chart could not be read, and there is no copy to show. */
  failed: boolean;
  /** When the copy that shows was read, if it can't be told to be still so. */
  oldSince: Date | null;
  /** What shows is the server's. Forms and the completion wait for it: the last copy only informs. */
  isFresh: boolean;
  /** Reads all anew. If it can't, what shows is old. */
  refresh: () => Promise<void>;
  /**
   * Writes columns of the chart, with `asRead` only over what was read. Fails with a message for people, and then nothing has
   * changed.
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

/** A screen before this one has read the chart and followed it since. */
const READ_JUST_BEFORE_MS = 60_000;

/** One chart with all that belongs to it, live, for the screens and tabs that show it. */
export function ChartProvider({ chartId, children }: { chartId: string; children: ReactNode }) {
  const read = chartRecord(chartId);
  const query = useQuery(
    {
      queryKey: read.name,
      queryFn: () => loadAndKeep(read),
      // A form over the record needn't read again what the record follows.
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

/** What can be done for a patient must be known when there is no network any more. */
function fetchCatalogue(): Promise<void> {
  const { name } = treatmentTypes;
  return queries.prefetchQuery({
    queryKey: name,
    queryFn: () => loadAndKeep(treatmentTypes),
    staleTime: Infinity,
  });
}
