import { hasDataToken } from '@/services/supabaseData';

export class ChatUnavailableError extends Error {
  override readonly name = 'ChatUnavailableError';

  constructor(message = 'Chat service is currently unavailable') {
    super(message);
  }
}

/** Whether somebody is signed in where the conversations are kept. */
export function checkChatAvailable(): boolean {
  return hasDataToken();
}
