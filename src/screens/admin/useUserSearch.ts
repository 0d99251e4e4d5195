import { useEffect, useState } from 'react';

import { searchChatUsers, type ChatUserSummary } from '../../api/chat/chatUsers';

const LEAST_LETTERS = 2;
const MOST_RESULTS = 30;
const TYPING_PAUSE_MS = 300;

/** Looks for colleagues once the user stops typing; only the answer to the latest text counts. */
export function useUserSearch(text: string) {
  const query = text.trim();
  const isAsked = query.length >= LEAST_LETTERS;
  const [found, setFound] = useState<{ query: string; users: ChatUserSummary[] } | null>(null);

  useEffect(() => {
    if (!isAsked) return;
    let isWanted = true;
    const timer = setTimeout(async () => {
      const users = await searchChatUsers(query, MOST_RESULTS);
      if (isWanted) setFound({ query, users });
    }, TYPING_PAUSE_MS);
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [query, isAsked]);

  const users = isAsked && found ? found.users : [];
  const isSearching = isAsked && found?.query !== query;
  return { users, isSearching, isNobodyFound: isAsked && !isSearching && users.length === 0 };
}
