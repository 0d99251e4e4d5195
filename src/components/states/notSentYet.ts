import { useStore } from '@/lib/state/store';
import { showAlert } from '@/services/alert';
import { phoneStorage } from '@/services/phoneStore';

const SAVED = 'Saved on this phone. It will be sent automatically.';
const NOT_SAVED = "Your phone's storage is full, so keep the app open until this is sent.";

/** What becomes of an entry that isn't sent yet, in words. They change when the phone's storage is full. */
export const useUnsentLine = () => (useStore(phoneStorage).isFull ? `Not sent yet. ${NOT_SAVED}` : SAVED);

export function tellNotSentYet(): void {
  showAlert('Not sent yet', phoneStorage.current().isFull ? NOT_SAVED : SAVED);
}
