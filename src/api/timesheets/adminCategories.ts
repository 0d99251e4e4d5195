/** The kinds of office work. Timesheets keep the label. */
export const ADMIN_CATEGORIES = [
  { id: 'scheduling', label: 'Scheduling & Staff Management', icon: 'people-outline', requiresGps: false },
  { id: 'recruitment', label: 'Recruitment and Onboarding', icon: 'person-add-outline', requiresGps: false },
  { id: 'chart_review', label: 'Chart Review', icon: 'reader-outline', requiresGps: false },
  { id: 'meetings', label: 'Meetings & Debriefs', icon: 'chatbubbles-outline', requiresGps: false },
  { id: 'uniforms', label: 'Uniforms & Inventory', icon: 'shirt-outline', requiresGps: false },
  { id: 'operations', label: 'Operations & Planning', icon: 'construct-outline', requiresGps: false },
  { id: 'client_relations', label: 'Client Relations', icon: 'business-outline', requiresGps: false },
  { id: 'admin_tasks', label: 'Administrative Tasks', icon: 'document-text-outline', requiresGps: false },
  { id: 'load_in', label: 'Load In', icon: 'cube-outline', requiresGps: false },
  { id: 'load_out', label: 'Load Out', icon: 'log-out-outline', requiresGps: false },
] as const;

type Listed = (typeof ADMIN_CATEGORIES)[number];

export interface AdminCategory {
  id: Listed['id'];
  label: Listed['label'];
  icon: Listed['icon'];
  /** Whether the position goes on record at the start and the end. */
  requiresGps: boolean;
}

export function findAdminCategory(label: string | null | undefined): AdminCategory | null {
  return ADMIN_CATEGORIES.find((category) => category.label === label) ?? null;
}
