import type { LegacyUserId } from '@/lib/ids';
import { createStore, useStore } from '@/lib/state/store';
import { endsWithSession } from '@/services/waitingQuestions';

export interface JoinQuestion {
  chartId: string;
  patientName?: string;
  userId: LegacyUserId;
  answer: (hasJoined: boolean) => void;
}

const gate = createStore<{ question: JoinQuestion | null }>({ question: null });
endsWithSession(() => gate.current().question?.answer(false));

export const useJoinQuestion = () => useStore(gate).question;

/** Asks whether to join a patient's care team. True once the user is on it. */
export function askToJoin(chart: Omit<JoinQuestion, 'answer'>): Promise<boolean> {
  gate.current().question?.answer(false);
  return new Promise((resolve) => {
    function answer(hasJoined: boolean) {
      gate.change({ question: null });
      resolve(hasJoined);
    }
    gate.change({ question: { ...chart, answer } });
  });
}
