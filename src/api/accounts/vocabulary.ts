import type { UserProfile } from '../userProfile';

/** The access levels that an account can have, from the lowest. 8 and 9 are unused. */
export const ACCESS_LEVELS = [
  level(1, 'Level 1 - External'),
  level(2, 'Level 2 - Contractor'),
  level(3, 'Level 3 - Auditor'),
  level(4, 'Level 4 - Operations'),
  level(5, 'Level 5 - Senior'),
  level(6, 'Level 6 - Manager'),
  level(7, 'Level 7 - Executive'),
  level(10, 'Administrator'),
];

export const AVAILABLE_ROLES = [
  'EMT',
  'Paramedic',
  'LPN',
  'RN',
  'Nurse Practitioner',
  'Physician Assistant',
  'Physician',
  'Lifeguard',
  'CFR',
  'Medical Assistant',
  'Scribe',
  'Ambassador',
  'CCO',
  'Non-Clinical: VAX Verifier',
  'Administrative',
  'Driver',
  'Dispatcher',
  'IV Therapy',
  'Lead',
  'Logistics',
  'Operations',
  'Scheduling',
] as const;

export const ROLE_OPTIONS = AVAILABLE_ROLES.map((role) => ({ label: role, value: role as string }));

/** Shown below the field for the role while that is empty. */
export const WITHOUT_ROLE = 'Without a role they see no open shifts.';

/**
 * The rights of an account in the order in which forms list them: what they are called, their column, the name that the
 * older records have for them, and the lowest level that has them by default.
 */
export const PERMISSION_FLAGS = {
  betaTester: flag('Can beta test new features', 'beta_tester', 'Beta Tester?', 10),
  charting: flag('Can create charts', 'p_charting', '❇\uFE0F Charting', 2),
  fieldTerminal: flag('Can access field unit interface', 'p_field_terminal', '❇\uFE0F Field Terminal', 5),
  hydration: flag('Can access Hydration module', 'p_hydration', 'P-Hydration', 10),
  fleet: flag('Can access Vehicle Records', 'p_fleet', 'P-Fleet', 10),
  chartAuditing: flag('Can audit charts', 'p_chart_auditing', '✴\uFE0F Chart_Auditing', 3),
  expenseReporting: flag('Can submit expenses', 'p_expense_reporting', 'P-Expense_Reporting', 3),
  timeTracking: flag('Can submit admin time', 'p_time_tracking', 'P-Time_Tracking', 3),
  recruitment: flag('Can access candidate pipeline', 'p_recruitment', '✴\uFE0F Recruitment', 3),
  scheduling: flag('Can manage shifts', 'p_scheduling', '✴\uFE0F Scheduling', 4),
  dispatchConsole: flag('Can access dispatch console', 'p_dispatch_console', '✴\uFE0F Dispatch_Console', 4),
  eventOps: flag('Can access special ops features', 'p_event_ops', '✴\uFE0F EventOps', 4),
  manageUsers: flag('Can manage users', 'p_manage_users', 'P-Manage Users', 4),
  uniformMgmt: flag('Can manage uniform requests', 'p_uniform_mgmt', '✴\uFE0F Uniform_Mgmt', 5),
  timeReview: flag('Can approve timesheets', 'p_time_review', '✴\uFE0F Time_Review', 6),
  expenseReview: flag('Can approve expenses', 'p_expense_review', 'P-Expense_Review', 6),
  planning: flag('Can access planning & tasks', 'p_planning', '✴\uFE0F Planning & Tasks', 10),
  payroll: flag('Can access payroll', 'p_payroll', '✴\uFE0F Payroll', 10),
  projectHubAccess: flag('Can access ZEL Reporting', 'p_project_hub_access', 'P-ProjectHubAccess', 10),
  messagingStandard: flag('Can access messaging', 'p_messaging_standard', 'P-Messaging_Standard', 10),
  canGiveAdmin: flag('Can grant admin access', 'p_can_give_admin', '🅰\uFE0F Can Give Admin', 10),
  travelCoordination: flag('Can coordinate staff travel', 'p_travel_coordination', 'P-Travel_Coordination'),
  auditReview: flag('Can access monitoring & audit dashboard', 'p_audit_review', 'P-Audit_Review'),
} as const;

export type PermissionFlag = keyof typeof PERMISSION_FLAGS;
export type Permissions = Record<PermissionFlag, boolean>;
export const PERMISSION_KEYS = Object.keys(PERMISSION_FLAGS) as PermissionFlag[];

/** The rights that each level has by default, by the number of the level. */
export const LEVEL_DEFAULT_PERMISSIONS: Record<number, Permissions> = Object.fromEntries(
  ACCESS_LEVELS.map(({ number }) => [
    number,
    Object.fromEntries(
      PERMISSION_KEYS.map((key) => [key, number >= (PERMISSION_FLAGS[key].fromLevel ?? Infinity)]),
    ) as Permissions,
  ]),
);

/** Who gives and takes rights: the one who edits an account. */
export type Editor = Pick<UserProfile, 'id' | 'levelNumber' | 'canGiveAdmin'> & Partial<Permissions>;

export const grantsAdmin = ({ levelNumber, canGiveAdmin }: Editor): boolean =>
  levelNumber >= 10 || canGiveAdmin;

/** Why an editor may not touch somebody's rights at all, or null. The server has the same rules. */
export function accessLock(editor: Editor, account: { id: string; levelNumber: number }): string | null {
  if (account.levelNumber > editor.levelNumber) {
    return "This user's access level is above yours, so you can't change their access.";
  }
  const isOwn = account.id === editor.id;
  return isOwn && !grantsAdmin(editor) ? "You can't change your own access." : null;
}

/** Whether an editor may give others this right. Taking it away needs less. */
export function mayGive(editor: Editor, key: PermissionFlag): boolean {
  if (grantsAdmin(editor)) return true;
  const byLevel = editor.levelNumber >= (PERMISSION_FLAGS[key].fromLevel ?? Infinity);
  return key !== 'canGiveAdmin' && (byLevel || Boolean(editor[key]));
}

function level(number: number, label: string) {
  return { number, label, value: label };
}

function flag<Column extends string>(label: string, column: Column, legacyName: string, fromLevel?: number) {
  return { label, column, legacyName, fromLevel };
}
