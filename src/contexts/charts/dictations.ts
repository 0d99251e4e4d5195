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

/** The text of a chart to which a dictation belongs. The recording lies among the draft files, under the dictation's id. */
interface Dictation {
  chartId: string;
  column: ChartTextColumn;
}

/** Sends the dictations for a text one after another, since a later one could otherwise be added first. */
const inTurn = createQueues();
export const dictations = keptUntilSent<Dictation>({
  kind: 'dictation',
  tag: '[VoiceRecordButton]',
  deliver: (said, id) =>
    inTurn(noteKey(said.chartId, said.column), async () => {
      // The dictation's writer may have signed out meanwhile.
      if (dictations.find(id)) await deliver(said, id);
    }),
});
/**
 * The dictations spoken since the app started. If the server can't be reached, only their writers are told. Those of older
 * dictations may be busy with something else.
 */
const spoken = new Set<string>();
/** The dictations whose failure the writer has already been told of. */
const told = new Set<string>();
// A sign-out also closes alerts that nobody has read, so these dictations are told of again.
endsWithSession(() => told.clear());
/**
 * Called when these dictations are needed in the chart now. If they fail again, their writer is told again, and may discard
 * them.
 */
export const tellAnew = (ids: string[]) => ids.forEach((id) => told.delete(id));

/**
 * How long the writer waits for a dictation's text. On a bad signal it may take minutes, and is then added in the
 * background.
 */
const PATIENCE_MS = 15_000;

/** Adds to the end of a text what `writer` has said in a recording. Without a network, this happens later. */
export async function dictate(dictation: Dictation, uri: string, writer: AccountId | null): Promise<void> {
  const id = randomUuid();
  await draftFiles.keep(id, uri);
  dropLocalFile(uri);
  // The writer was signed out while speaking.
  if (dictations.writer() !== writer) return draftFiles.forget(id);
  spoken.add(id);
  dictations.keep(id, dictation);
  await withTimeLimit(dictations.send(id), PATIENCE_MS, 'dictation').catch(() => {});
}

async function deliver({ chartId, column }: Dictation, id: string): Promise<void> {
  /**
   * False once the dictation was discarded, or its writer has signed out. In the latter case it stays on the phone until
   * they are back.
   */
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
