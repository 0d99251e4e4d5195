import type { Database } from '@sentrova/api';

import type { AccountId } from '../lib/ids';
import { containsName } from '../lib/text/containsText';
import { getDataClient } from '../services/supabaseData';

const MAX_FOUND = 50;

/** Somebody who can be put on a shift. */
export interface StaffMember {
  /** The legacy user id, by which shifts name people. */
  id: string;
  chatUserId: AccountId;
  name: string;
  role?: string;
  email?: string;
}

export const STAFF_COLUMNS = 'id, bubble_user_id, full_name, display_name, role, email';

type StaffRow = Pick<
  Database['public']['Tables']['chat_users']['Row'],
  'id' | 'bubble_user_id' | 'full_name' | 'display_name' | 'role' | 'email'
>;

export async function searchStaff(text: string): Promise<StaffMember[]> {
  const { data, error } = await getDataClient()
    .from('chat_users')
    .select(STAFF_COLUMNS)
    .or(containsName(['full_name', 'display_name'], text))
    .order('full_name')
    .limit(MAX_FOUND);
  if (error) throw error;
  return data.flatMap(toStaffMember);
}

/** Nobody for a row without a legacy user id: shifts can't name them. */
export function toStaffMember(row: StaffRow): StaffMember[] {
  if (!row.bubble_user_id) return [];
  const name = row.full_name || row.display_name || '';
  return [
    {
      id: row.bubble_user_id,
      chatUserId: row.id,
      name,
      role: row.role || undefined,
      email: row.email || undefined,
    },
  ];
}
