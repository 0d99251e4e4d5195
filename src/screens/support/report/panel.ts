import type { ReportForm } from '@/api/support/reports';

/** What each step of a report is given, except for the review. */
export interface PanelProps {
  form: ReportForm;
  onChange: (changes: Partial<ReportForm>) => void;
}
