/** The web page on which guardians answer offers the same choices. */
export const GUARDIAN_RELATIONSHIPS = [
  'Parent',
  'Legal Guardian',
  'Grandparent',
  'Sibling (18+)',
  'Other',
] as const;
