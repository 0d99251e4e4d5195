/** The lines of a section, without the marks before them. */
export function parseChecklistItems(content: string): string[] {
  return content
    .split(/\r?\n/)
    .filter((line) => line.trim() !== '')
    .map((line) => line.replace(/^\s*[☐•\-*]\s*/, '').trim());
}

const USUAL = ['EMT', 'Paramedic'];

/** What somebody can sign as: the two usual ones, and what they are if that is something else. */
export function certificationsFor(role: string): { all: string[]; preselected: string } {
  const known = role.toLowerCase();
  if (known.includes('paramedic')) return { all: USUAL, preselected: 'Paramedic' };
  if (known.includes('emt')) return { all: USUAL, preselected: 'EMT' };
  return role ? { all: [...USUAL, role], preselected: role } : { all: USUAL, preselected: '' };
}
