import { useState } from 'react';

import { useOneAtATime } from '@/lib/state/useOneAtATime';

/**
 * The text of a field that stays open. It is emptied as soon as its text is sent, and takes the next one. A text that can't be
 * sent comes back before what was typed since.
 */
export function useNextText() {
  const [text, setText] = useState('');
  const [onItsWay, setOnItsWay] = useState('');
  const [isSending, runAlone] = useOneAtATime();
  return {
    text,
    setText,
    isSending,
    /** The text that is being sent and the next one, as a draft keeps them. */
    both: inOneText(onItsWay, text),
    /** `deliver` returns whether the text was sent. */
    async send(deliver: () => Promise<boolean>) {
      // Whoever types on meanwhile begins another word: "120/8" and "0 min" mustn't become "120/80 min".
      if (isSending) return setText(`${text} `);
      await runAlone(async () => {
        setOnItsWay(text);
        setText('');
        const isSent = await deliver();
        setOnItsWay('');
        if (!isSent) setText((next) => inOneText(text, next));
      });
    },
  };
}

const inOneText = (...texts: string[]) => texts.filter(Boolean).join(' ');
