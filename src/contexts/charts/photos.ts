import { updateChart } from '@/api/charts/chart';
import { uploadChartPicture } from '@/api/charts/uploadPicture';
import type { AccountId } from '@/lib/ids';
import { randomUuid } from '@/lib/randomUuid';
import { messageOf } from '@/lib/text/errorText';
import { changed } from '@/services/data/reads';
import { ownedFiles } from '@/services/drafts';
import { isRefused, unsentWork } from '@/services/unsentWork';

/** The photo by which a patient is known whom nobody can name. Their chart is there already. */
interface UnsentPhoto {
  id: string;
  chartId: string;
  takenAt: number;
  /** Among the files that outlive a sign-out. */
  file: string;
}

const TRIED_AGAIN_MS = 30_000;

const photos = new Map<string, UnsentPhoto>();
const onTheirWay = new Set<string>();
let phone: ReturnType<typeof unsentWork<UnsentPhoto>> | null = null;
let writer: AccountId | null = null;
let retry: ReturnType<typeof setTimeout> | undefined;

/** While the crew is at work in the chart already, and also after the app has ended. */
export function sendUnknownPhoto(chartId: string, file: string): void {
  const photo = { id: randomUuid(), chartId, takenAt: Date.now(), file };
  photos.set(photo.id, photo);
  phone?.keep(photo.id, photo);
  void send(photo);
}

export function sendPhotos(): void {
  for (const photo of photos.values()) void send(photo);
}

/** Begins with what this person has left unsent on this phone. Call what it returns once they are gone. */
export function followPhotos(account: AccountId): () => void {
  const own = (phone = unsentWork<UnsentPhoto>(account, 'photo'));
  writer = account;
  void own.readAll().then((unsent) => {
    if (phone !== own) return;
    for (const [id, photo] of unsent) photos.set(id, photo);
    sendPhotos();
  });
  return () => {
    phone = writer = null;
    clearTimeout(retry);
    photos.clear();
  };
}

async function send(photo: UnsentPhoto): Promise<void> {
  const { id, chartId, file } = photo;
  if (onTheirWay.has(id)) return;
  onTheirWay.add(id);
  try {
    const uri = await ownedFiles.find(file);
    if (uri) await upload(photo, uri);
    photos.delete(id);
    phone?.drop(id);
    await ownedFiles.forget(file);
    changed('charts', chartId);
  } catch (error) {
    console.warn('[Photos] not sent yet:', messageOf(error));
    // A chart that is completed takes it once somebody has opened it.
    if (!isRefused(error)) {
      clearTimeout(retry);
      retry = setTimeout(sendPhotos, TRIED_AGAIN_MS);
    }
  } finally {
    onTheirWay.delete(id);
  }
}

async function upload({ id, chartId, takenAt }: UnsentPhoto, uri: string): Promise<void> {
  const picture = { uri, mimeType: 'image/jpeg', name: 'unknown.jpg' };
  const path = await uploadChartPicture({
    id,
    chartId,
    takenAt,
    category: 'patient_id',
    picture,
    uploadedBy: writer,
  });
  await updateChart(chartId, { unknown_photo_url: path });
}
