/**
 * Turns a candidate's status into a label and a pair of colors, where the background is derived
 * from the text color so that one table entry defines both.
 */
interface StatusColors {
  bg: `#${string}`;
  text: `#${string}`;
}

/** For the steps that make a staff account out of an application. */
export const ONBOARD_TEAL = '#0D9480';

/**
 * Values need six hex digits, because getStatusColors appends two more for the opacity.
 */
const COLORS: Partial<Record<string, StatusColors['text']>> = {
  'New Candidate': '#2659D2',
  'Under Review': '#F5A623',
  Contacted: '#8B5CF6',
  'Interview Scheduled': '#F97316',
  'Ready for Onboard': ONBOARD_TEAL,
  Onboarded: '#3ECF8E',
  Rejected: '#C22026',
  Deferred: '#7a7a7a',
  Archived: '#555555',
};

export function getStatusColors(status?: string | null): StatusColors {
  // A missing status and one that the table doesn't list both end in grey.
  const text = COLORS[status ?? ''] ?? '#7a7a7a';
  // The suffix is a hex alpha of 32 out of 255, about 13%: '#2659D2' gives the background
  // '#2659D220'.
  return { text, bg: `${text}20` };
}

export const formatStatusLabel = (status?: string | null): string => status ?? '—';
