import type { FastTrackForm } from '@/api/charts/rules/fastTrack';

export interface FastTrackFields {
  form: FastTrackForm;
  onChange: (changes: Partial<FastTrackForm>) => void;
}
