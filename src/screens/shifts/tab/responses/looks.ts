/*
 * Holds the words and colors for each state and outcome of a response. Each table is a `Record`
 * over its whole union, so a new member doesn't compile until it has an entry here.
 */
import type { ResponseOutcome, ResponseState } from '@/api/marketplace/responses';
import type { IconName } from '@/components/basics/Icon';
import type { ColorValue } from '@/components/basics/useColor';

/**
 * The label also ends the sentence "You responded …" in the story, so it has to read well there.
 */
export const STATES: Record<ResponseState, { label: string; icon: IconName; tone: ColorValue }> = {
  interested: { label: 'Interested', icon: 'hand-right', tone: 'success' },
  not_interested: { label: 'Not Interested', icon: 'close-circle-outline', tone: 'textQuiet' },
  not_available: { label: 'Not Available', icon: 'time', tone: 'alert' },
};

export const OUTCOMES: Record<ResponseOutcome, { label: string; tone: ColorValue }> = {
  waiting: { label: 'Waiting on scheduling', tone: 'alert' },
  selected: { label: 'Selected', tone: 'success' },
  not_selected: { label: 'Not Selected', tone: 'textQuiet' },
  cancelled: { label: 'Shift cancelled', tone: 'textQuiet' },
};
