import type { FieldReport } from './useFieldReports';

/** A browser's field always takes the app's text. */
export const useFieldReports =
  (text: string) =>
  (typed: string): FieldReport => ({
    before: text,
    written: typed,
  });
