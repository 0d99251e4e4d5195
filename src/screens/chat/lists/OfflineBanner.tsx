import { useEffect, useEffectEvent, useState } from 'react';

import { Spinner } from '@/components/basics/Spinner';
import { TextButton } from '@/components/basics/TextButton';
import { useAuth } from '@/contexts/session/AuthProvider';

import { ChatNotice } from '../conversation/ChatNotice';

/** Shows while the user isn't signed in to the chat. */
export function OfflineBanner() {
  const { user } = useAuth();
  return user?.chatToken && user.chatUserId ? null : <Reconnect />;
}

/** Tries once by itself to sign in to the chat, then offers a button. */
function Reconnect() {
  const { retryChatExchange } = useAuth();
  const [isReconnecting, setReconnecting] = useState(true);

  const reconnect = useEffectEvent(() => void retryChatExchange().finally(() => setReconnecting(false)));
  useEffect(() => {
    if (isReconnecting) reconnect();
  }, [isReconnecting]);

  if (isReconnecting) {
    return (
      <ChatNotice title="Reconnecting..." message="Attempting to establish a chat session.">
        <Spinner />
      </ChatNotice>
    );
  }
  return (
    <ChatNotice message="You can browse cached chats and queue messages until connection returns.">
      <TextButton label="Retry" onPress={() => setReconnecting(true)} />
    </ChatNotice>
  );
}
