import {
  endAdminTimesheet,
  getActiveAdminTimesheet,
  startAdminTimesheet,
  updateAdminTimesheet,
  type AdminTimesheet,
  type AdminUpdate,
} from '@/api/timesheets/adminTimesheets';
import type { AuthUser } from '@/api/session/authUser';
import { isAuthUuid, type AccountId } from '@/lib/ids';
import { createStore } from '@/lib/state/store';
import { messageOf } from '@/lib/text/errorText';
import { followLive, type Follower } from '@/services/data/live';
import type { LocationFix } from '@/services/location/requiredLocation';
import { currentSession } from '@/services/signIn/ownSession';
import { getOwnClient } from '@/services/supabaseData';

export interface AdminTimesheetStart {
  /** The category's label. */
  category: string;
  location?: LocationFix | null;
  /** An event's legacy id. */
  linkedEvent?: string | null;
}

interface State {
  activeAdmin: AdminTimesheet | null;
  /** While a start, an end or an update is on its way. */
  acting: boolean;
}

/**
 * The office work that the signed-in user does right now. An administrator who looks at the app as somebody else goes on
 * with their own.
 */
export function createRunningTimesheet() {
  const { current, change, subscribe } = createStore<State>({ activeAdmin: null, acting: false });
  let ownId: AccountId | null = null;
  let findingOwnId: Promise<unknown> = Promise.resolve();
  let starting: Promise<string> | null = null;
  let written = 0;

  async function sessionUserId(): Promise<AccountId | undefined> {
    return (await currentSession())?.user.id;
  }

  async function findOwnId({ chatUserId }: Pick<AuthUser, 'chatUserId'>): Promise<AccountId | null> {
    return (
      ownId ??
      (await sessionUserId().catch(() => null)) ??
      (chatUserId && isAuthUuid(chatUserId) ? chatUserId : null)
    );
  }

  /** Reads which office work is running. The last known entry stays if it can't be read, or only in somebody else's name. */
  async function refresh(): Promise<void> {
    await findingOwnId;
    const id = ownId;
    if (!id) return change({ activeAdmin: null });
    try {
      if (((await sessionUserId()) ?? id) !== id) return;
      const before = written;
      const activeAdmin = await getActiveAdminTimesheet(id);
      // This answer was asked for before a write, and may not know of it.
      if (written !== before) return await refresh();
      if (ownId === id) change({ activeAdmin });
    } catch (error) {
      console.warn('[AdminTimesheet] Refresh failed:', messageOf(error));
    }
  }

  /** Keeps the running office work up to date until the returned function is called. */
  function follow(user: Pick<AuthUser, 'chatUserId'>): () => void {
    let isOver = false;
    let follower: Follower | undefined;
    findingOwnId = findOwnId(user).then((id) => {
      if (isOver) return;
      ownId = id;
      if (!id) return;
      const feeds = [{ table: 'timesheets', filter: `contractor=eq.${id}` }];
      follower = followLive({
        name: 'admin-timesheet-live',
        feeds,
        reload: refresh,
        getClient: getOwnClient,
      });
    });
    void refresh();
    return () => {
      isOver = true;
      follower?.stop();
    };
  }

  function forget(): void {
    ownId = null;
    change({ activeAdmin: null });
  }

  async function act<Result>(work: () => Promise<Result>): Promise<Result> {
    change({ acting: true });
    try {
      const result = await work();
      written++;
      return result;
    } finally {
      change({ acting: false });
    }
  }

  /** Starts office work, and returns the entry's id. If a start is already on its way, both get the same entry. */
  function start({ category, location = null, linkedEvent = null }: AdminTimesheetStart): Promise<string> {
    starting ??= act(async () => {
      await findingOwnId;
      if (!ownId) throw new Error('Not authenticated with Supabase');
      const id = await startAdminTimesheet({ contractorAuthId: ownId, category, location, linkedEvent });
      await refresh();
      return id;
    }).finally(() => (starting = null));
    return starting;
  }

  /** Ends the running office work, and returns when it ended. */
  async function end(location: LocationFix | null): Promise<string | null | undefined> {
    const { activeAdmin } = current();
    if (!activeAdmin) return null;
    const ended = await act(() => endAdminTimesheet(activeAdmin.id, location)).catch((error) => {
      // Somebody else may have stopped the entry.
      void refresh();
      throw error;
    });
    change({ activeAdmin: null });
    return ended;
  }

  /** Changes an entry, whether or not it is running. What the server has taken shows at once. */
  async function update(entryId: string, changes: AdminUpdate): Promise<void> {
    await act(() => updateAdminTimesheet(entryId, changes));
    const { activeAdmin } = current();
    if (activeAdmin?.id === entryId) change({ activeAdmin: { ...activeAdmin, ...changes } });
  }

  return { current, subscribe, follow, forget, operations: { refresh, start, end, update } };
}

export type RunningTimesheet = ReturnType<typeof createRunningTimesheet>;
export type AdminTimesheetContextValue = State & RunningTimesheet['operations'];
