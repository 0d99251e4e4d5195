import { kinds, type Opening } from './kind';

const chart = {
  category: 'chart',
  icon: 'medkit',
  tier: 'muted',
  fields: ['chartId'],
  choice: null,
} as const;

type ChartTab = 'chat' | 'actions';

export const openChart = (chartId: string, initialTab?: ChartTab): Opening => ({
  screen: 'ChartDetail',
  params: initialTab ? { chartId, initialTab } : { chartId },
});

const openGuardian =
  (tab: ChartTab) =>
  ({ chartId }: { chartId?: string }): Opening =>
    chartId ? openChart(chartId, tab) : 'home';

export const chartKinds = kinds({
  chart_chat: {
    ...chart,
    category: 'chat',
    fields: ['chartId', 'initialTab', 'messageId'],
    open: ({ chartId }) => (chartId ? openChart(chartId, 'chat') : 'stay'),
  },
  chart_review: {
    ...chart,
    fields: ['chartId', 'initialTab'],
    open: ({ chartId }) => (chartId ? openChart(chartId) : 'stay'),
  },
  guardian_auth_completed: { ...chart, open: openGuardian('actions') },
  guardian_call_incoming: { ...chart, open: openGuardian('actions') },
  guardian_thread_message: { ...chart, open: openGuardian('chat') },
  'team/care_team_added': { ...chart, category: 'team', icon: 'people', open: 'home' },
});
