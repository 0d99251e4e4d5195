import type { ChartTextColumn } from '@/api/charts/chart';
import { transcribe } from '@/api/charts/dictation';
import type { AccountId } from '@/lib/ids';
import { randomUuid } from '@/lib/randomUuid';
import { createQueues } from '@/lib/state/createQueue';
import { explainError, messageOf } from '@/lib/text/errorText';
import { withTimeLimit } from '@/lib/time/timeLimit';
import { showAlert } from '@/services/alert';
import { isUnanswered } from '@/services/unsent/lostAnswer';
import { dropLocalFile } from '@/services/device/localFile';
import { draftFiles } from '@/services/unsent/drafts';
import { keptUntilSent } from '@/services/unsent/keptUntilSent';
import { endsWithSession } from '@/services/waitingQuestions';

import { addToNote, noteKey } from './notes';

/** Where it belongs. The recording lies among the files of drafts, under the same id. */
interface Dictation {
  chartId: string;
  column: ChartTextColumn;
}

/** What was said first stands first, however long it is. */
const inTurn = createQueues();
export const dictations = keptUntilSent<Dictation>({
  kind: 'dictation',
  tag: '[VoiceRecordButton]',
  deliver: (said, id) =>
    inTurn(noteKey(said.chartId, said.column), async () => {
      // Its writer may have signed out since.
      if (dictations.find(id)) await deliver(said, id);
    }),
});
/** Since the app began. What was said before that follows by itself, whatever its writer does by then. */
const spoken = new Set<string>();
/** Their writers know that these wait. */
const told = new Set<string>();
// A sign-out also closes what nobody has read.
endsWithSession(() => told.clear());
/** Whoever needs them in the chart now hears again why they aren't there, and may discard them. */
export const tellAnew = (ids: string[]) => ids.forEach((id) => told.delete(id));

/** On a bad signal one takes minutes, and those before it as long: they go on, and nobody waits for them. */
const PATIENCE_MS = 15_000;

/** Writes at the end of a text what `writer` has said in a recording, if not now then later. */
export async function dictate(dictation: Dictation, uri: string, writer: AccountId | null): Promise<void> {
  const id = randomUuid();
  await draftFiles.keep(id, uri);
  dropLocalFile(uri);
  // Signed out while they spoke.
  if (dictations.writer() !== writer) return draftFiles.forget(id);
  spoken.add(id);
  dictations.keep(id, dictation);
  await withTimeLimit(dictations.send(id), PATIENCE_MS, 'dictation').catch(() => {});
}

async function deliver({ chartId, column }: Dictation, id: string): Promise<void> {
  /** Until it is discarded or its writer signs out. Then it waits until they are back. */
  const isWaiting = () => dictations.find(id) !== undefined;
  try {
    const recording = await draftFiles.find(id);
    const transcript = recording && (await transcribe(recording, column));
    if (transcript && isWaiting()) await addToNote(chartId, column, transcript);
    if (isWaiting()) await discard(id);
  } catch (failure) {
    if (isWaiting() && (spoken.has(id) || !isUnanswered(failure))) tell(id, failure);
    if (isUnanswered(failure)) throw failure;
    console.warn('[VoiceRecordButton]', messageOf(failure));
  }
}

function tell(id: string, failure: unknown): void {
  if (told.has(id)) return;
  told.add(id);
  function tryAgain() {
    told.delete(id);
    void dictations.send(id);
  }
  showAlert('Transcription Error', explainError(failure, 'Something went wrong'), [
    { text: 'Keep for later', style: 'cancel' },
    { text: 'Discard', style: 'destructive', onPress: () => void discard(id) },
    { text: 'Try again', onPress: tryAgain },
  ]);
}

async function discard(id: string): Promise<void> {
  dictations.drop(id);
  await draftFiles.forget(id);
}
