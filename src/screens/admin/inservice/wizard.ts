/** The items of a checklist, without the bullets before them. */
export function parseChecklistItems(content: string): string[] {
  return content
    .split(/\r?\n/)
    .filter((line) => line.trim() !== '')
    .map((line) => line.replace(/^\s*[☐•\-*]\s*/, '').trim());
}

const USUAL = ['EMT', 'Paramedic'];

/** The certifications with which somebody can sign: EMT, Paramedic, and their own role if it is neither. */
export function certificationsFor(role: string): { all: string[]; preselected: string } {
  const known = role.toLowerCase();
  if (known.includes('paramedic')) return { all: USUAL, preselected: 'Paramedic' };
  if (known.includes('emt')) return { all: USUAL, preselected: 'EMT' };
  return role ? { all: [...USUAL, role], preselected: role } : { all: USUAL, preselected: '' };
}
