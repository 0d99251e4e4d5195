import type { AdminCategory } from '@/api/timesheets/adminCategories';
import type { Permission, UserProfile } from '@/api/userProfile';

type ToolName = 'Scheduling' | 'UserManagement' | 'UniformManager';

interface Tool {
  screen: ToolName;
  leastLevel: number;
  permission: Permission;
}

/** The tools for some kinds of office work, with the rights that they need. */
const TOOLS: Partial<Record<AdminCategory['id'], Tool>> = {
  scheduling: { screen: 'Scheduling', leastLevel: 3, permission: 'scheduling' },
  recruitment: { screen: 'UserManagement', leastLevel: 4, permission: 'manageUsers' },
  uniforms: { screen: 'UniformManager', leastLevel: 5, permission: 'uniformMgmt' },
};

/** The tool for this work in the tab "Resources", or that tab alone. Null for work away from the screen. */
export function destinationOf(
  category: AdminCategory['id'],
  user: Pick<UserProfile, 'levelNumber' | Permission> | null,
): { screen?: ToolName } | null {
  if (category === 'load_in' || category === 'load_out') return null;
  const tool = TOOLS[category];
  const isOpen = tool && user && user.levelNumber >= tool.leastLevel && user[tool.permission];
  return isOpen ? { screen: tool.screen } : {};
}
