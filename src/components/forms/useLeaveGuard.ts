import { useNavigation, usePreventRemove } from '@react-navigation/native';
import { useEffect, useRef } from 'react';

import { showAlert } from '@/services/alert';
import { blockAutoReload } from '@/services/autoReload';
import { askBeforePageExit } from '@/services/device/pageExit';

export interface Question {
  title?: string;
  message?: string;
  /** The label of the button that goes back into the form. */
  stay?: string;
  /** Throws away what would stay after leaving, such as a draft. */
  onDiscard?: () => void;
  /** Offers to save the changes instead of discarding them. `onPress` must also leave the form. */
  save?: { text: string; onPress: () => void };
  /** Also offers to keep the changes on the phone for later. */
  canWait?: boolean;
  /** Something is being sent that can't be taken back. Until that has ended, the user can't go back. */
  isSending?: boolean;
  /** Nothing is lost by leaving now, and so nothing is asked. */
  isFree?: boolean;
}

/**
 * Asks users before they leave a form and lose what they entered, whether they go back or tap a notification, a link or the
 * tab bar. Returns a function that leaves without the question, for use after saving: `leave(() => navigation.goBack())`.
 */
export function useLeaveGuard(hasChanges: boolean, question: Question = {}): (go: () => void) => void {
  const navigation = useNavigation();
  const isFree = useRef(false);
  const isAsking = useRef(false);
  const isOpen = useRef(true);
  const hasNews = useRef(hasChanges);
  useEffect(() => {
    hasNews.current = hasChanges;
  }, [hasChanges]);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);

  usePreventRemove(
    (hasChanges && !question.isFree) || Boolean(question.isSending),
    ({ data: { action } }) => {
      const go = () => navigation.dispatch(action);
      if (isFree.current) return go();
      if (isAsking.current || question.isSending) return;
      isAsking.current = true;
      // While the question was open, the form may have been saved and closed. Going back then would also close the screen
      // below it.
      const ifOpen = (act: () => void) => () => isOpen.current && act();
      function discard() {
        question.onDiscard?.();
        go();
      }
      askToDiscard(question, ifOpen(discard), ifOpen(go), () => (isAsking.current = false));
    },
  );
  useEffect(() => {
    if (!hasChanges) return;
    const ends = [askBeforePageExit(), blockAutoReload()];
    return () => ends.forEach((end) => end());
  }, [hasChanges]);

  return (go) => {
    function leave() {
      isFree.current = true;
      try {
        go();
      } finally {
        isFree.current = false;
      }
    }
    if (navigation.isFocused()) return leave();
    // A user who went to another screen while the form was being saved stays there. The form closes when they come back to
    // it, unless it has new changes. What was entered until now isn't new, even if the form still counts as changed.
    hasNews.current = false;
    const stop = navigation.addListener('focus', () => {
      stop();
      if (!hasNews.current) leave();
    });
  };
}

/**
 * Asks whether to discard what was entered. `keep` leaves the form and keeps everything. `onAnswer` is called after any
 * answer, before anything else.
 */
export function askToDiscard(
  {
    title = 'Discard changes?',
    message = 'What you have entered here is not saved yet.',
    stay = 'Keep editing',
    save,
    canWait,
  }: Question,
  discard: () => void,
  keep: () => void,
  onAnswer?: () => void,
): void {
  const after = (act?: () => void) => () => {
    onAnswer?.();
    act?.();
  };
  const other = save ?? (canWait && { text: 'Keep for later', onPress: keep });
  showAlert(title, message, [
    { text: stay, style: 'cancel', onPress: after() },
    { text: 'Discard', style: 'destructive', onPress: after(discard) },
    ...(other ? [{ text: other.text, onPress: after(other.onPress) }] : []),
  ]);
}
