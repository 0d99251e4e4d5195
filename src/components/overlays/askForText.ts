import { createStore } from '@/lib/state/store';
import { endsWithSession } from '@/services/waitingQuestions';

export interface TextQuestion {
  title: string;
  /** Why the question is asked, or what becomes of the answer. */
  message?: string;
  /** Names the field where the title doesn't. */
  label?: string;
  placeholder?: string;
  /** The text that is in the field at first. */
  text?: string;
  confirmLabel?: string;
  multiline?: boolean;
  maxLength?: number;
  /** The key under which a long answer is kept on the phone while it is being written. */
  draftKey?: string;
  /** The answer may be empty. */
  isOptional?: boolean;
}

export interface OpenQuestion extends TextQuestion {
  id: number;
  /** Called with null when the user gives no answer. */
  answer: (text: string | null) => void;
}

const questions = createStore<{ waiting: OpenQuestion[] }>({ waiting: [] });
let asked = 0;
endsWithSession(() => questions.current().waiting.forEach(({ answer }) => answer(null)));

/** Asks for a text in a dialog: `const reason = await askForText({ title: 'Why not?' })`. Null if the user gives none. */
export function askForText(question: TextQuestion): Promise<string | null> {
  return new Promise((resolve) => {
    const id = ++asked;
    function answer(text: string | null) {
      questions.change({ waiting: questions.current().waiting.filter((other) => other.id !== id) });
      resolve(text);
    }
    questions.change({ waiting: [...questions.current().waiting, { ...question, id, answer }] });
  });
}

export const watchQuestions = questions.subscribe;
export const firstQuestion = (): OpenQuestion | null => questions.current().waiting[0] ?? null;
