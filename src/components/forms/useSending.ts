import { useOneAtATime } from '@/lib/state/useOneAtATime';
import { attempt, type Outcome, type Task } from '@/services/attempt';

/**
 * `attempt` for what a button does: a second tap in the meantime does nothing, unless it is about another `thing`. A form takes
 * `useForm` or `useSave`.
 */
export function useSending() {
  const [isSending, runAlone] = useOneAtATime();
  const run = async <Answer>(
    task: Task<Answer>,
    outcome?: Outcome<Answer>,
    thing?: string,
  ): Promise<boolean> => (await runAlone(() => attempt(task, outcome), thing)) ?? false;
  return { isSending, run };
}
