import { updateChart } from '@/api/charts/chart';
import { uploadChartPicture } from '@/api/charts/uploadPicture';
import { randomUuid } from '@/lib/randomUuid';
import { changed } from '@/services/data/reads';
import { draftFiles } from '@/services/drafts';
import { keptUntilSent } from '@/services/keptUntilSent';

/** The photo by which a patient is known whom nobody can name. Their chart is there already. */
interface UnsentPhoto {
  id: string;
  chartId: string;
  takenAt: number;
  /** Among the files that outlive a sign-out. */
  file: string;
}

/** A chart that is completed takes them once somebody has opened it. */
export const photos = keptUntilSent<UnsentPhoto>({ kind: 'photo', tag: '[Photos]', deliver });

/** While the crew is at work in the chart already, and also after the app has ended. */
export function sendUnknownPhoto(chartId: string, file: string): void {
  const id = randomUuid();
  photos.keep(id, { id, chartId, takenAt: Date.now(), file });
  void photos.send(id);
}

async function deliver(photo: UnsentPhoto): Promise<void> {
  const uri = await draftFiles.find(photo.file);
  if (uri) await upload(photo, uri);
  photos.drop(photo.id);
  await draftFiles.forget(photo.file);
  changed('charts', photo.chartId);
}

async function upload({ id, chartId, takenAt }: UnsentPhoto, uri: string): Promise<void> {
  const path = await uploadChartPicture({
    id,
    chartId,
    takenAt,
    category: 'patient_id',
    picture: { uri, mimeType: 'image/jpeg', name: 'unknown.jpg' },
    uploadedBy: photos.writer(),
  });
  await updateChart(chartId, { unknown_photo_url: path });
}
