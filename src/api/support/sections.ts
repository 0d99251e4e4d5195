/**
 * Names the sections of the support content and arranges them in groups. The keys here are the
 * source of `SupportSection`, and icons and groups are checked against them.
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

/**
 * `satisfies` makes a section without an icon a type error, yet keeps the exact icon names as
 * types.
 */
export const SUPPORT_SECTION_ICONS = {
  contacts: 'people',
  departments: 'business',
  reference: 'document-text',
  policies: 'shield-checkmark',
  faq: 'help-circle',
  checklist: 'checkmark-circle',
  escalation: 'warning',
  manual: 'book',
} as const satisfies Record<SupportSection, string>;

interface SectionGroup {
  label: string;
  sections: SupportSection[];
}

/**
 * A new section isn't shown in a group until it is added here; the compiler doesn't ask for it.
 */
export const HUB_GROUPS: readonly SectionGroup[] = [
  { label: 'PEOPLE', sections: ['contacts', 'departments'] },
  { label: 'REFERENCE', sections: ['reference', 'policies', 'faq'] },
  { label: 'FIELD OPERATIONS', sections: ['checklist', 'escalation'] },
];

/** The manual has screens of its own, but is edited with the other sections. */
export const EDITOR_GROUPS: readonly SectionGroup[] = [
  ...HUB_GROUPS,
  { label: 'GUIDES', sections: ['manual'] },
];
