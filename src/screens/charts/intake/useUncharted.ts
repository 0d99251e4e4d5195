import { useNavigation } from '@react-navigation/native';
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';

import { ChartMayBeThere } from '@/api/charts/createOnce';
import { unchartedOf, type Opener } from '@/api/charts/uncharted';
import { useDraft } from '@/components/forms/useDraft';
import { useLeaveGuard } from '@/components/forms/useLeaveGuard';
import { UNREACHABLE_SENTENCE } from '@/lib/text/errorText';
import { formatDateTime24 } from '@/lib/time/time24';
import { showAlert } from '@/services/alert';
import { isConnected } from '@/services/connection';
import { serverNow } from '@/services/serverClock';
import { drafts } from '@/services/unsent/drafts';

/** What was entered for a new patient. */
export interface Uncharted {
  /** The id of the future chart. It is the same for every try, so that only one chart is created. */
  chartId: string;
  /** When the first thing was entered, however long the form had been open. */
  startedAt: string;
  /** The chart was sent, but no answer has told whether it arrived. */
  mayBeThere?: boolean;
}

export type Beginning = Opener & { continues?: string };

interface Options<Entry> {
  form: 'intake' | 'fast-track';
  params?: Beginning;
  begin: () => Entry;
  /** Whether there is something that one wouldn't like to enter again. */
  hasEntries: (entry: Entry) => boolean;
  /** The patient in a few words. */
  describe: (entry: Entry) => string;
  /** `seenAt` is for a draft that doesn't say when the patient was seen. It may be empty. */
  restore: (draft: Entry, seenAt: string) => Entry | Promise<Entry>;
  onForget?: (entry: Entry) => void;
}

/**
 * The entries for a new patient. They stay on the phone even if the app is closed or other patients are entered meanwhile:
 * without a signal, the next patient comes all the same.
 */
export function useUncharted<Entry extends Uncharted>(options: Options<Entry>) {
  const { form, params, begin, hasEntries, describe, restore, onForget } = options;
  const { eventId, eventName, seenAround, timeZone, continues } = params ?? {};
  const opener: Opener = { eventId, eventName, seenAround, timeZone };
  const { goBack } = useNavigation();
  // With the chart id of an earlier patient, `useDraft` brings back what was entered for them.
  const beginAs = (chartId?: string): Entry => ({ ...begin(), ...(chartId && { chartId }) });
  const [entry, setEntry] = useState(() => beginAs(continues));
  const isWorthKeeping = hasEntries(entry);
  const ofAll = unchartedOf(form, opener);

  const kept = isWorthKeeping ? { ...entry, opener } : null;
  const dropDraft = useDraft(ofAll + entry.chartId, kept, (draft) => {
    if (!draft) return;
    // Only the medic knows when a missed patient was seen, and a chart that may exist already has a time.
    const seenAt = seenAround || draft.mayBeThere ? '' : draft.startedAt;
    void Promise.resolve(restore(draft, seenAt)).then(setEntry);
  });
  /** `finish` may come from an older render that waited for the server's answer. It must drop the latest draft. */
  const dropLatest = useRef(dropDraft);
  useLayoutEffect(() => {
    dropLatest.current = dropDraft;
  });
  const leaveFreely = useLeaveGuard(isWorthKeeping, {
    title: 'Leave this form?',
    message: entry.mayBeThere
      ? 'The chart may already exist: look for it before you enter the patient again.'
      : 'No chart has been created yet.',
    onDiscard() {
      dropDraft();
      onForget?.(entry);
    },
    save: { text: 'Keep for later', onPress: () => leaveFreely(goBack) },
  });

  function askAbout(one: Entry) {
    const outcome = one.mayBeThere ? 'the chart may have been created' : 'no chart was created';
    const began = `Started ${formatDateTime24(one.startedAt)}; ${outcome}.`;
    showAlert('Continue with this patient?', `${describe(one)}. ${began}`, [
      { text: 'Continue', onPress: () => setEntry(beginAs(one.chartId)) },
      {
        text: 'Discard',
        style: 'destructive',
        onPress() {
          void drafts.drop(ofAll + one.chartId);
          onForget?.(one);
        },
      },
      { text: 'New Patient', style: 'cancel' },
    ]);
  }

  /** Asks whether to go on with an earlier patient, so that their entries aren't taken for those of the current one. */
  const askWhom = useEffectEvent(async () => {
    if (continues) return;
    const kept = [...(await drafts.findAll<Entry>(ofAll)).values()];
    kept.sort((one, other) => one.startedAt.localeCompare(other.startedAt));
    const [only] = kept;
    if (!only) return;
    if (kept.length === 1) return askAbout(only);
    const choices = kept.map((one) => ({
      text: `${describe(one)} · ${formatDateTime24(one.startedAt)}`,
      onPress: () => askAbout(one),
    }));
    const isSure = kept.every(({ mayBeThere }) => !mayBeThere);
    showAlert('Continue with one of these patients?', isSure ? 'None of them has a chart yet.' : undefined, [
      ...choices,
      { text: 'New Patient', style: 'cancel' },
    ]);
  });
  useEffect(() => void askWhom(), []);

  return {
    entry,
    setEntry: (update: (held: Entry) => Entry) =>
      setEntry((held) => ({ ...update(held), ...(!hasEntries(held) && { startedAt: serverNow() }) })),
    /** Creates the chart. Until the server answers, the entries are marked, since the chart may exist already. */
    async create(send: () => Promise<void>) {
      // No earlier try can have created the chart, and without a network this one can't either.
      if (!isConnected() && !entry.mayBeThere) throw new Error(UNREACHABLE_SENTENCE);
      const mark = (mayBeThere: boolean) => setEntry((held) => ({ ...held, mayBeThere }));
      mark(true);
      try {
        await send();
      } catch (error) {
        if (!(error instanceof ChartMayBeThere)) mark(false);
        throw error;
      }
    },
    /** Drops the draft, and leaves the form for the new chart. */
    finish(open: () => void) {
      dropLatest.current();
      leaveFreely(open);
    },
  };
}
