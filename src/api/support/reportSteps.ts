/*
 * Describes the steps of the report form: which types can be chosen, what each step is called and
 * when somebody may go on. The chosen type picks both the titles and the required answers, and the
 * step number is an index into each, starting at 0.
 */
import { filledSteps, type ReportForm, type ReportType } from './reports';

interface ReportTypeOption {
  type: ReportType;
  emoji: string;
  label: string;
  description: string;
  minLevel: number;
}

export const REPORT_TYPE_OPTIONS: readonly ReportTypeOption[] = [
  {
    type: 'bug',
    emoji: '🐛',
    label: 'Bug Report',
    description: "Something isn't working as expected",
    minLevel: 1,
  },
  {
    type: 'feature',
    emoji: '✨',
    label: 'Feature Request',
    description: 'Suggest a new feature or improvement',
    minLevel: 3,
  },
  {
    type: 'feedback',
    emoji: '💬',
    label: 'Feedback',
    description: 'Share general thoughts or ideas',
    minLevel: 1,
  },
];

export const REPORT_AREAS = [
  'Dashboard',
  'Shifts / Schedule',
  'SMS / Messaging',
  'Profile & Certifications',
  'CAD / Dispatch',
  'Notifications',
  'Settings',
  'Other',
];

export const IMPACT_OPTIONS = ['Just me', 'My team', 'All providers', 'Admins only'];

const REVIEW = 'Review & Send';

const TITLES: Record<ReportType, string[]> = {
  bug: [
    'Report Type',
    'Where in the App?',
    'What Happened?',
    'Steps to Reproduce',
    'Add a Screenshot',
    REVIEW,
  ],
  feature: [
    'Report Type',
    'Where in the App?',
    "What's the Problem?",
    'Your Ideal Solution',
    'Who Does This Affect?',
    REVIEW,
  ],
  feedback: ['Report Type', "What's on Your Mind?", REVIEW],
};

/** Until a type is chosen, choosing one is the only step. */
export const stepTitles = (type: ReportType | null): string[] => (type ? TITLES[type] : ['Report Type']);

/** Whether what a step asks for has been answered. */
export function canAdvance(step: number, form: ReportForm): boolean {
  const { reportType: type, area, whatHappened, whatExpected, feedbackText } = form;
  const { problemStatement, idealSolution, impact } = form;
  // These lists must keep the order of `TITLES`. The reproduction steps are joined, so one that is
  // filled in is enough: `['Open it', ' ']` gives "Open it".
  const wanted: Record<ReportType, string[][]> = {
    bug: [[], [area], [whatHappened, whatExpected], [filledSteps(form).join('')]],
    feature: [[], [area], [problemStatement], [idealSolution], [impact]],
    feedback: [[], [feedbackText]],
  };
  // A step without a list, such as the screenshot or the review, asks for nothing and passes. So
  // does step 0 once a type is chosen.
  return type !== null && (wanted[type][step] ?? []).every((text) => text.trim() !== '');
}
