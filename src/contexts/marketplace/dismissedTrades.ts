import { createStore } from '@/lib/state/store';
import { readStoredJson, storeJson } from '@/services/storedJson';

const KEY = '@shift_trading_dismissed';

/** The offers that somebody on this phone doesn't want to see, by their shifts' legacy ids. */
export const dismissedTrades = createStore<{ ids: readonly string[] }>({ ids: [] });

let reading: Promise<void> | null = null;

export function readDismissedTrades(): Promise<void> {
  reading ??= readStoredJson<unknown>(KEY, '[ShiftTrading] Failed to load dismissed trades').then(
    (stored) => {
      if (!Array.isArray(stored)) return;
      const known = stored.filter((id) => typeof id === 'string');
      dismissedTrades.change({ ids: [...new Set([...known, ...dismissedTrades.current().ids])] });
    },
  );
  return reading;
}

export async function dismissTrade(shiftId: string): Promise<void> {
  dismissedTrades.change({ ids: [...new Set([...dismissedTrades.current().ids, shiftId])] });
  // If the stored ids weren't read first, saving would lose what was dismissed on earlier days.
  await readDismissedTrades();
  await storeJson(KEY, dismissedTrades.current().ids, '[ShiftTrading] Failed to save dismissed trade');
}
