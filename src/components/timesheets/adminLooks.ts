/*
 * Picks the icon and title for office work, with a general one to fall back on if the category is
 * missing or unknown.
 */
import { findAdminCategory } from '@/api/timesheets/adminCategories';
import type { Timesheet } from '@/api/timesheets/timesheet';

import type { IconName } from '../basics/Icon';

export function adminIconOf({ category }: Pick<Timesheet, 'category'>): IconName {
  return findAdminCategory(category)?.icon ?? 'briefcase-outline';
}

/**
 * Unlike ??, || also passes over an empty category or task.
 */
export function adminTitleOf({ category, task }: Pick<Timesheet, 'category' | 'task'>): string {
  return category || task || 'Admin Timesheet';
}
