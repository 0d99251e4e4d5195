/*
 * Keeps the records of files that belong to charts, and makes links to the files. A record holds
 * only a path: `addAttachment` stores it, `fetchChartAttachments` reads it back, and
 * `getChartAttachmentSignedUrl` turns it into a link that expires. Failed reads and writes of
 * records throw, whereas a failed link is logged and comes back as null.
 */
import type { AccountId } from '@/lib/ids';
import { randomUuid } from '@/lib/randomUuid';
import { messageOf } from '@/lib/text/errorText';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { getDataClient } from '@/services/supabaseData';

/** A photo or file of a chart. */
export interface ChartAttachment {
  id: string;
  chartId: string;
  /** Its path in the bucket, never a link. */
  fileUrl: string;
  fileCategory: string | null;
  fileLabel: string | null;
  uploadedBy: AccountId | null;
  uploadedAt: string;
}

export const CHART_ATTACHMENTS = 'chart-attachments';

/** The oldest first. */
export async function fetchChartAttachments(chartId: string): Promise<ChartAttachment[]> {
  const { data } = await getDataClient()
    .from('chart_native_attachments')
    .select('id, chart_id, file_url, file_category, file_label, uploaded_by, uploaded_at')
    .eq('chart_id', chartId)
    .order('uploaded_at')
    .throwOnError();
  return data.map((row) => ({
    id: row.id,
    chartId: row.chart_id,
    fileUrl: row.file_url,
    fileCategory: row.file_category,
    fileLabel: row.file_label,
    uploadedBy: row.uploaded_by,
    uploadedAt: row.uploaded_at,
  }));
}

/** Null if no link can be made. */
export function getChartAttachmentSignedUrl(path: string, seconds = 3600): Promise<string | null> {
  // The default of 3600 seconds makes the link last an hour.
  return signedLink(CHART_ATTACHMENTS, path, seconds);
}

/**
 * Works for any bucket. Callers must handle null, as a storage error isn't thrown.
 */
export async function signedLink(bucket: string, path: string, seconds: number): Promise<string | null> {
  const { data, error } = await getDataClient().storage.from(bucket).createSignedUrl(path, seconds);
  if (error) console.warn(`[supabaseCharts] signed link in ${bucket} failed:`, messageOf(error));
  return data?.signedUrl ?? null;
}

/** Adds an uploaded file to a chart. Sent again with the same id, it stays one attachment. */
export async function addAttachment(
  chartId: string,
  path: string,
  category: string,
  label: string | null = null,
  uploadedBy: AccountId | null = null,
  id = randomUuid(),
): Promise<{ id: string }> {
  // Built once, outside the function that may be sent again, so that each try carries the same id.
  const row = {
    id,
    chart_id: chartId,
    file_url: path,
    file_category: category,
    file_label: label,
    uploaded_by: uploadedBy,
  };
  // If the first try arrived and only its answer was lost, the second meets the same id and is
  // ignored. The stored row stays as it is, even if a later call with that id brings another label
  // or category.
  await sendAgainIfLost(() =>
    getDataClient()
      .from('chart_native_attachments')
      .upsert(row, { onConflict: 'id', ignoreDuplicates: true })
      .throwOnError(),
  );
  return { id };
}
