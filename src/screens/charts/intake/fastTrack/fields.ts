import type { FastTrackForm } from '@/api/charts/rules/fastTrack';

export interface FastTrackFields {
  form: FastTrackForm;
  /** What isn't named stays as it is. */
  onChange: (changes: Partial<FastTrackForm>) => void;
}
