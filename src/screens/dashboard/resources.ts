/*
 * Decides which entries of the "More" menu a user gets. SECTIONS is a fixed table in which
 * sections and tools carry their own checks. resourcesFor turns a profile into a Viewer, runs the
 * checks of the sections first and then those of their tools, and drops sections left with
 * nothing. A tool therefore shows only if its section lets the user in as well. The checks only
 * shape the menu; they don't guard the screens behind it.
 */
import { buysUniforms } from '@/api/divisions';
import type { UserProfile } from '@/api/userProfile';
import type { IconName } from '@/components/basics/Icon';

/**
 * Ties each entry to a route the navigator knows, so a misspelt name fails at compile time.
 */
type Route = keyof ReactNavigation.RootParamList;

export interface MoreMenuItem {
  key: string;
  icon: IconName;
  label: string;
  helpText: string;
  /** Absent where the feature isn't offered yet. */
  opens?: { route: Route; params?: object };
}

export interface MoreMenuSection {
  key: string;
  headerLabel?: string;
  items: MoreMenuItem[];
}

/**
 * Without isFor, a tool shows to everybody who gets its section.
 */
interface Tool extends MoreMenuItem {
  isFor?: (user: Viewer) => boolean;
}

/**
 * Unlike a tool, a section must state its check. Omit makes way for items of type Tool, which
 * carry checks too.
 */
interface Section extends Omit<MoreMenuSection, 'items'> {
  isFor: (user: Viewer) => boolean;
  items: Tool[];
}

/**
 * The profile's fields may be missing, but level and drivesLoads are always set, so the checks can
 * compare them directly. The profile's own level is taken out because resourcesFor fills that name
 * from levelNumber.
 */
type Viewer = Partial<Omit<UserProfile, 'level'>> & { level: number; drivesLoads: boolean };

/** The event whose ops tasks the menu opens. Empty if the build names none: then users choose one in the queue. */
const OPS_QUEUE = {
  eventId: process.env.EXPO_PUBLIC_OPS_QUEUE_EVENT_ID ?? '',
  eventName: process.env.EXPO_PUBLIC_OPS_QUEUE_EVENT_NAME ?? '',
};

/**
 * Builds a check for a least level, that level included: from(3) admits 3 and refuses 2. Somebody
 * without a profile has level 0 and fails every check built with it in this table.
 */
const from = (least: number) => (user: Viewer) => user.level >= least;

/** The tools of the menu, in its order. */
const SECTIONS: Section[] = [
  {
    key: 'top',
    // Open to all, because its single tool does the sorting out. Whoever lacks fullHub loses the
    // tool, and with it the empty section.
    isFor: () => true,
    items: [
      {
        key: 'project-hub',
        label: 'Project Hub',
        icon: 'folder-open-outline',
        helpText: 'Upcoming shifts & event details',
        // Flags may be undefined in a partial profile. Boolean() makes that a plain false, here
        // and in the checks below.
        isFor: (user) => Boolean(user.fullHub),
        opens: { route: 'ProjectHub' },
      },
    ],
  },
  {
    key: 'coordination',
    headerLabel: 'Coordination',
    isFor: from(3),
    items: [
      {
        key: 'scheduling',
        label: 'Scheduling',
        icon: 'calendar-outline',
        helpText: 'Browse and manage your shifts',
        // Needs no level of its own: the section has already asked for 3.
        isFor: (user) => Boolean(user.scheduling),
        opens: { route: 'Scheduling' },
      },
      {
        key: 'ops-task-queue',
        label: 'Ops Task Queue',
        icon: 'clipboard-outline',
        helpText: 'Track operational action items',
        // Stricter than the section. A user of level 3 with eventOps sees Coordination, but not
        // this tool.
        isFor: (user) => user.level >= 4 && Boolean(user.eventOps),
        opens: { route: 'OpsTaskQueue', params: OPS_QUEUE },
      },
      {
        key: 'uniform-manager',
        label: 'Uniform Manager',
        icon: 'shirt-outline',
        helpText: 'View and manage uniform orders',
        // Level and flag must both hold: level 5 without uniformMgmt is refused, and so is level 4
        // with it.
        isFor: (user) => user.level >= 5 && Boolean(user.uniformMgmt),
        opens: { route: 'UniformManager' },
      },
      {
        key: 'expense-reporting',
        label: 'Expense Reporting',
        icon: 'receipt-outline',
        helpText: 'Submit and track expenses',
      },
      {
        key: 'manage-users',
        label: 'Manage Users',
        icon: 'people-outline',
        helpText: 'View and edit provider accounts',
        isFor: (user) => user.level >= 4 && Boolean(user.manageUsers),
        opens: { route: 'UserManagement' },
      },
    ],
  },
  {
    key: 'post-event',
    headerLabel: 'Post Event',
    isFor: from(3),
    items: [
      {
        key: 'venue-reporting',
        label: 'Venue Reporting',
        icon: 'business-outline',
        helpText: 'Submit venue and event reports',
      },
      {
        key: 'timesheet-review',
        label: 'Timesheet Review',
        icon: 'time-outline',
        helpText: 'Approve and manage timesheets',
        // Without this flag the section still stands from level 3 on, since Venue Reporting and
        // Chart Review have no check.
        isFor: (user) => Boolean(user.timeReview),
        opens: { route: 'TimesheetReview' },
      },
      {
        key: 'chart-lookup',
        label: 'Chart Lookup',
        icon: 'search-outline',
        helpText: 'Find charts from SV3, SV4, and SV5',
        isFor: (user) => Boolean(user.chartAuditing),
        opens: { route: 'ChartLookup' },
      },
      {
        key: 'chart-review',
        label: 'Chart Review',
        icon: 'pulse-outline',
        helpText: 'Audit and review patient charts',
      },
    ],
  },
  {
    key: 'resources',
    headerLabel: 'Resources',
    // Never ends up empty: My Travel, My Tasks and the training docs have no check and show even
    // without a profile.
    isFor: () => true,
    items: [
      {
        key: 'admin-groups',
        label: 'Admin Groups',
        icon: 'people-circle-outline',
        helpText: 'Manage SMS broadcast groups',
        isFor: from(6),
        opens: { route: 'AdminGroupList' },
      },
      {
        key: 'missed-chart',
        label: 'Add a Missed Chart',
        icon: 'document-attach-outline',
        helpText: 'Submit a chart for an event that already passed',
        // from(2) returns a function, hence the second pair of brackets. Charting alone isn't
        // enough at level 1.
        isFor: (user) => from(2)(user) && Boolean(user.charting),
        opens: { route: 'MissedChartEventPicker' },
      },
      {
        key: 'my-travel',
        label: 'My Travel',
        icon: 'airplane-outline',
        helpText: 'View your travel arrangements',
        opens: { route: 'MyTravel' },
      },
      {
        key: 'my-bols',
        label: 'My BOLs',
        icon: 'document-text-outline',
        helpText: 'View and sign your bills of lading',
        // Comes from the second argument of resourcesFor, not from the profile. A caller who
        // leaves it out hides this tool.
        isFor: (user) => user.drivesLoads,
        opens: { route: 'MyBols' },
      },
      {
        key: 'my-tasks',
        label: 'My Tasks',
        icon: 'checkbox-outline',
        helpText: 'Your personal tasks and scheduled uniform hand-offs',
        opens: { route: 'MyTasks' },
      },
      {
        key: 'uniform-store',
        label: 'Uniform Store',
        icon: 'shirt-outline',
        helpText: 'Order uniforms and gear',
        isFor: buysUniforms,
        opens: { route: 'UniformStore' },
      },
      {
        key: 'in-service',
        label: 'In-Service Training Docs',
        icon: 'medkit-outline',
        helpText: 'Protocols, SOGs & reference materials',
        opens: { route: 'Reference' },
      },
      {
        key: 'vehicle-records',
        label: 'Vehicle Records',
        icon: 'car-outline',
        helpText: 'Maintenance & inspection docs for the trucks',
        isFor: (user) => Boolean(user.fleet),
        opens: { route: 'VehicleList' },
      },
      {
        key: 'recruitment',
        label: 'Recruitment',
        icon: 'person-add-outline',
        helpText: 'Candidates, campaigns & interviews',
        isFor: (user) => Boolean(user.recruitment),
        opens: { route: 'RecruitmentHub' },
      },
    ],
  },
  {
    key: 'admin-tools',
    headerLabel: 'Admin Tools',
    // Lets beta testers in below level 10, but the tools still check the level. A beta tester at
    // level 7 gets System Monitoring alone; at level 1 both tools drop out and the section goes
    // too. Level 7 without the beta flag doesn't get this far.
    isFor: (user) => user.level >= 10 || Boolean(user.betaTester),
    items: [
      {
        key: 'admin-monitor',
        label: 'System Monitoring',
        icon: 'pulse-outline',
        helpText: 'Live audit feed + gap findings (read-only)',
        isFor: from(7),
        opens: { route: 'AdminMonitor' },
      },
      {
        key: 'impersonate',
        label: 'Impersonate User',
        icon: 'eye-outline',
        helpText: 'Sign in as another provider',
        isFor: from(10),
        opens: { route: 'ImpersonateUser' },
      },
    ],
  },
];

/** What the menu shows somebody. Without a profile: what everybody sees. */
export function resourcesFor(profile: Partial<UserProfile> | null, drivesLoads = false): MoreMenuSection[] {
  // The spread must come first, so that level and drivesLoads win over fields of the same name in
  // the profile. Spreading null adds nothing, which leaves a viewer of level 0 without flags.
  const user: Viewer = { ...profile, level: profile?.levelNumber ?? 0, drivesLoads };
  // The test for empty sections has to come last, as only the filtering of the tools shows what is
  // left. The arrays are new on each call, but the items are the very objects of SECTIONS: a
  // caller that changes one changes the menu for everybody.
  return SECTIONS.filter(({ isFor }) => isFor(user))
    .map(({ key, headerLabel, items }) => ({
      key,
      headerLabel,
      items: items.filter(({ isFor }) => !isFor || isFor(user)),
    }))
    .filter(({ items }) => items.length > 0);
}
