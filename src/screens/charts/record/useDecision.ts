import { useSending } from '@/components/forms/useSending';
import { useChart } from '@/contexts/charts/ChartProvider';
import { changed } from '@/services/data/reads';
import { showAlert } from '@/services/alert';

interface Decision {
  /** Returns false if the user has changed their mind. */
  decide: () => Promise<unknown>;
  /** The title of the message if the decision fails. */
  failure: string;
  /** Runs instead of loading the chart again. */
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
        // If the chart can't be loaded now, the decision still counts, and the screen says that the chart is old.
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
