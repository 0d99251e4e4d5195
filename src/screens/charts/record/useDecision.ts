import { useSending } from '@/components/forms/useSending';
import { useChart } from '@/contexts/charts/ChartProvider';
import { changed } from '@/services/data/reads';
import { showAlert } from '@/services/alert';

interface Decision {
  /** False when somebody has thought better of it. */
  decide: () => Promise<unknown>;
  /** The title of what is told when it didn't work. */
  failure: string;
  /** In place of reading the chart anew. */
  onDone?: () => unknown;
}

interface Question extends Decision {
  title: string;
  message: string;
  button: { text: string; style?: 'destructive' };
}

/** A decision about the whole chart, which the server checks. */
export function useDecision() {
  const { refresh } = useChart();
  const { isSending, run } = useSending();

  const take = ({ decide, failure, onDone }: Decision) =>
    run(
      async () => {
        if ((await decide()) === false) return false;
        changed('charts');
        // The chart was changed even when it can't be read now: it says by itself that it is old.
        if (!onDone) await refresh();
      },
      { failureTitle: failure, then: () => onDone?.() },
    );

  const ask = ({ title, message, button, ...decision }: Question) =>
    showAlert(title, message, [
      { text: 'Cancel', style: 'cancel' },
      { ...button, onPress: () => void take(decision) },
    ]);

  return { isBusy: isSending, take, ask };
}
