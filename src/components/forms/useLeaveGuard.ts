import { useNavigation, usePreventRemove } from '@react-navigation/native';
import { useEffect, useRef } from 'react';

import { showAlert } from '@/services/alert';
import { blockAutoReload } from '@/services/autoReload';
import { askBeforePageExit } from '@/services/device/pageExit';

export interface Question {
  title?: string;
  message?: string;
  /** What the way back into the form is called. */
  stay?: string;
  /** What leaving throws away besides the screen, such as a draft. */
  onDiscard?: () => void;
  /** Offers to save in place of throwing away. It then leaves by itself. */
  save?: { text: string; onPress: () => void };
  /** What was entered can also stay on the phone: a way out that throws nothing away. */
  canWait?: boolean;
  /** What can't be taken back is on its way: until it has ended, back does nothing. */
  isSending?: boolean;
  /** Nothing is lost by leaving now, and so nothing is asked. */
  isFree?: boolean;
}

/**
 * Asks before what somebody entered is thrown away: on back, a tapped notification, a link or a tap on the tab bar. What
 * it returns leaves without the question: `leave(() => navigation.goBack())` after saving.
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
      // What was being saved may have closed the form since: going would close the screen below it too.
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
    // Whoever went elsewhere while it was being saved stays there, and finds the form gone when they come back.
    const stop = navigation.addListener('focus', () => {
      stop();
      if (!hasNews.current) leave();
    });
  };
}

/** The question itself. `keep` leaves with all of it kept. `onAnswer` hears of any answer, before what follows from it. */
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
