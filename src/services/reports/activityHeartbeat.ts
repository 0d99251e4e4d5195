import { navigationRef } from '../navigation';
import { getOwnClient } from '../supabaseData';

/** For each screen, what colleagues in the office read about its user. */
const ACTIONS: Record<string, string> = {
  Main: 'Dashboard',
  Profile: 'Profile',
  ShiftDetail: 'Viewing Shift',
  ShiftTeam: 'Viewing Team',
  EventDashboard: 'Event Dashboard',
  DigitalID: 'Digital ID',
  ScanID: 'Scanning ID',
  AppSettings: 'Settings',
  Changelog: 'Changelog',
  StyleEditor: 'Customizing Theme',
  UserManagement: 'Managing Users',
  UserDetail: 'Viewing User',
  EditUser: 'Editing User',
  Conversation: 'Messaging',
  CreateChannel: 'Creating Channel',
  NewMessage: 'New Message',
  ChannelSettings: 'Channel Settings',
};

export function currentAction(): string {
  const route = navigationRef.isReady() ? navigationRef.getCurrentRoute() : undefined;
  return (route && ACTIONS[route.name]) ?? 'Browsing';
}

/** Marks the signed-in user as active now. Never throws. */
export async function sendActivityHeartbeat(action: string): Promise<void> {
  try {
    await getOwnClient().rpc('update_my_activity_heartbeat', { p_action: action });
  } catch {
    // The next heartbeat follows soon.
  }
}
