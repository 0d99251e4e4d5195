import { colors } from '@/theme/tokens';
import { Badge } from '@/components/basics/Badge';

interface RoleLooks {
  ground: `#${string}`;
  ink: `#${string}`;
}

const OTHER: RoleLooks = { ground: '#52525B', ink: colors.white };

const ROLES: Record<string, RoleLooks> = {
  Operations: { ground: '#0A0A0A', ink: colors.white },
  Lead: { ground: '#0A0A0A', ink: colors.white },
  RIDARU: { ground: '#0A0A0A', ink: '#FFD27A' },
  Logistics: { ground: '#3F3F46', ink: colors.white },
  Scribe: OTHER,
  EMT: { ground: '#C22026', ink: colors.white },
  Paramedic: { ground: '#2659D2', ink: colors.white },
  RN: { ground: '#C026D3', ink: colors.white },
  Physician: { ground: '#166534', ink: colors.white },
  Lifeguard: { ground: '#0EA5E9', ink: colors.white },
};

/** The color of a role, which also marks the edge of a shift's card. */
export function getShiftRoleAccent(role: string | null | undefined): `#${string}` {
  return looksOf(role).ground;
}

/** A shift's role on a color, which makes it easy to find in a long list. */
export function ShiftRoleChip({ role }: { role: string | null | undefined }) {
  if (!role) return null;
  const { ground, ink } = looksOf(role);
  return <Badge isFilled capitals label={role} tone={ground} ink={ink} />;
}

function looksOf(role: string | null | undefined): RoleLooks {
  return (role && Object.hasOwn(ROLES, role) && ROLES[role]) || OTHER;
}
