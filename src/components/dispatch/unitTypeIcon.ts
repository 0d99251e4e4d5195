import type { IconName } from '../basics/Icon';

/** The icon of the first part that the unit's type contains is used. */
const ICONS: [part: string, icon: IconName][] = [
  ['medical cart', 'pulse-outline'],
  ['medical bike', 'bicycle-outline'],
  ['field squad', 'walk-outline'],
  ['tent squad', 'home-outline'],
  ['logistics', 'cube-outline'],
  ['operations', 'shield-checkmark-outline'],
  ['ambulance', 'bus-outline'],
  ['administrative', 'briefcase-outline'],
  ['lifeguard', 'disc-outline'],
  ['ambassador', 'heart-outline'],
];

export function getUnitTypeIcon(unitType: string | null | undefined): IconName {
  const type = unitType?.toLowerCase() ?? '';
  return ICONS.find(([part]) => type.includes(part))?.[1] ?? 'ellipse-outline';
}
