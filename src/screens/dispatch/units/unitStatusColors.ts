import { UNIT_STATUS_COLORS, UNIT_STATUS_TEXT_COLORS } from '@/api/dispatch/vocabulary';

/** The list and the editor tell a unit whose shift has ended from one at work: it has no colour of its own here. */
const NO_COLOR = new Set(['End of Shift']);

export const getStatusColor = (status: string) =>
  (!NO_COLOR.has(status) && UNIT_STATUS_COLORS[status]) || '#444444';

export const getStatusTextColor = (status: string) =>
  (!NO_COLOR.has(status) && UNIT_STATUS_TEXT_COLORS[status]) || '#ffffff';
