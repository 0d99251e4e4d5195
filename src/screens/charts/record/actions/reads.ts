/*
 * Describes how a chart's attachments are loaded, and which table rows, filtered by the chart's
 * id, the read follows.
 */
import { fetchChartAttachments, type ChartAttachment } from '@/api/charts/attachments';
import type { Read } from '@/services/data/reads';

export const chartAttachments = (chartId: string): Read<ChartAttachment[]> => ({
  name: ['charts', chartId, 'attachments'],
  load: () => fetchChartAttachments(chartId),
  follows: [{ table: 'chart_native_attachments', filter: `chart_id=eq.${chartId}` }],
  isKept: true,
});
