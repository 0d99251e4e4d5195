import type { TentCrewMember } from '@/api/crew/tent';

type RoleClass = 'lead' | 'advanced' | 'field' | 'support';

const ADVANCED = ['Physician', 'RN', 'NP', 'PA', 'MD', 'DO', 'Nurse'];
const FIELD = ['EMT', 'AEMT', 'Medic', 'Paramedic', 'Basic EMT'];

function classOf(role: string | null): RoleClass {
  if (!role) return 'support';
  if (/lead/i.test(role)) return 'lead';
  if (ADVANCED.includes(role)) return 'advanced';
  return FIELD.includes(role) ? 'field' : 'support';
}

/** A tent has one lead, if possible one who is there. Whoever else has such a role stands with the support. */
export function groupTentCrew(crew: TentCrewMember[]) {
  const leads = crew.filter(({ role }) => classOf(role) === 'lead');
  const lead = leads.find(({ clockedIn }) => clockedIn) ?? leads[0] ?? null;
  const of = (wanted: RoleClass[]) =>
    crew
      .filter((member) => member !== lead && wanted.includes(classOf(member.role)))
      .sort((one, other) => one.fullName.localeCompare(other.fullName));
  return { lead, advanced: of(['advanced']), field: of(['field']), support: of(['support', 'lead']) };
}
