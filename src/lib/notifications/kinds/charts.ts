import { kinds, type Opening } from './kind';

const chart = {
  category: 'chart',
  icon: 'medkit',
  tier: 'muted',
  fields: ['chartId'],
  choice: null,
} as const;

/** Opens what the care team says to each other about a patient, or to a minor's guardian. */
export const openChartChat = (chartId: string, threadType?: string): Opening => ({
  screen: 'ChartDetail',
  params: {
    chartId,
    initialTab: 'chat',
    conversation: threadType === 'chart_guardian' ? 'chart_guardian' : 'chart',
  },
});

const openConsent = ({ chartId }: { chartId?: string }): Opening =>
  chartId ? { screen: 'ChartDetail', params: { chartId, initialTab: 'actions' } } : 'home';

export const chartKinds = kinds({
  chart_chat: {
    ...chart,
    category: 'chat',
    fields: ['chartId', 'initialTab', 'messageId', 'threadType'],
    open: ({ chartId, threadType }) => (chartId ? openChartChat(chartId, threadType) : 'stay'),
  },
  chart_review: {
    ...chart,
    fields: ['chartId', 'initialTab'],
    open: ({ chartId }) => (chartId ? { screen: 'ChartDetail', params: { chartId } } : 'stay'),
  },
  guardian_auth_completed: { ...chart, open: openConsent },
  guardian_call_incoming: { ...chart, open: openConsent },
  guardian_thread_message: {
    ...chart,
    open: ({ chartId }) => (chartId ? openChartChat(chartId, 'chart_guardian') : 'home'),
  },
  'team/care_team_added': { ...chart, category: 'team', icon: 'people', open: 'home' },
});
