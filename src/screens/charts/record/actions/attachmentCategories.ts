/*
 * Names the kinds of attachment a picture can be filed under, and turns a stored key back into
 * words. Both uses share one list, so the lookup knows a new entry without another change.
 */
import type { IconName } from '@/components/basics/Icon';

interface AttachmentCategory {
  /** Stored with the file. */
  key: string;
  label: string;
  icon: IconName;
}

export const ATTACHMENT_CATEGORIES: readonly AttachmentCategory[] = [
  { key: 'patient_id', label: 'Patient ID', icon: 'id-card-outline' },
  { key: 'injury_photo', label: 'Injury Photo', icon: 'camera-outline' },
  { key: 'ekg_strip', label: 'EKG Strip', icon: 'pulse-outline' },
  { key: 'paper_chart', label: 'Paper Chart', icon: 'document-text-outline' },
  { key: 'acr_pcr', label: 'ACR / PCR', icon: 'clipboard-outline' },
  { key: 'venue_report', label: 'Venue Report', icon: 'business-outline' },
  { key: 'other', label: 'Other', icon: 'attach-outline' },
];

/**
 * A key outside the list is shown as it stands, and null becomes 'File'.
 */
export function attachmentLabel(key: string | null): string {
  return ATTACHMENT_CATEGORIES.find((category) => category.key === key)?.label ?? key ?? 'File';
}
