import type { ResponseOutcome, ResponseState } from '@/api/marketplace/responses';
import type { IconName } from '@/components/basics/Icon';
import type { ColorValue } from '@/components/basics/useColor';

export const STATES: Record<ResponseState, { label: string; icon: IconName; color: ColorValue }> = {
  interested: { label: 'Interested', icon: 'hand-right', color: 'success' },
  not_interested: { label: 'Not Interested', icon: 'close-circle-outline', color: 'textQuiet' },
  not_available: { label: 'Not Available', icon: 'time', color: 'alert' },
};

export const OUTCOMES: Record<ResponseOutcome, { label: string; color: ColorValue }> = {
  waiting: { label: 'Waiting on scheduling', color: 'alert' },
  selected: { label: 'Selected', color: 'success' },
  not_selected: { label: 'Not Selected', color: 'textQuiet' },
  cancelled: { label: 'Shift cancelled', color: 'textQuiet' },
};
