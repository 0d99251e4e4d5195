/**
 * Gives each support section its label, and derives the SupportSection type from the keys so the
 * two cannot drift apart.
 */
export const SUPPORT_SECTION_LABELS = {
  contacts: 'Key Contacts',
  departments: 'Department Support',
  reference: 'Quick Reference',
  policies: 'Policies & Protocols',
  faq: 'App Help & FAQ',
  checklist: 'New Contractor Checklist',
  escalation: 'Escalation Guide',
  manual: 'User Manual',
};

export type SupportSection = keyof typeof SUPPORT_SECTION_LABELS;
