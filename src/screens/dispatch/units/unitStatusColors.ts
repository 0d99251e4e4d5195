import { UNIT_STATUS_COLORS, UNIT_STATUS_TEXT_COLORS } from '@/api/dispatch/vocabulary';

/** Without a color in the list and the editor, units whose shift has ended differ from those at work. */
const NO_COLOR = new Set(['End of Shift']);

export const getStatusColor = (status: string) =>
  (!NO_COLOR.has(status) && UNIT_STATUS_COLORS[status]) || '#444444';

export const getStatusTextColor = (status: string) =>
  (!NO_COLOR.has(status) && UNIT_STATUS_TEXT_COLORS[status]) || '#ffffff';
