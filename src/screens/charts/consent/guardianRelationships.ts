/** The guardian's own page offers the same. */
export const GUARDIAN_RELATIONSHIPS = [
  'Parent',
  'Legal Guardian',
  'Grandparent',
  'Sibling (18+)',
  'Other',
] as const;
