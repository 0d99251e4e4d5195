/*
 * Words ShiftForm for the two ways of requesting a shift, covering a colleague or bidding on an
 * open one.
 */
import type { ComponentProps } from 'react';

import type { ShiftRequestType } from '@/api/marketplace/requests';
import { colors } from '@/theme/tokens';

import { Remark } from '../../states/Remark';
import { ShiftForm, type ShiftFormProps } from './ShiftForm';

/**
 * Keyed by request type, so the compiler demands an entry here when a type is added.
 */
const FORMS: Record<
  ShiftRequestType,
  Pick<ComponentProps<typeof ShiftForm>, 'title' | 'subtitle' | 'submit'>
> = {
  coverage: {
    title: 'Offer Coverage',
    subtitle: 'Submit your request to cover this shift',
    submit: { kind: 'go', icon: 'hand-right', label: 'Submit Coverage Request' },
  },
  open_bid: {
    title: 'Request Shift',
    subtitle: 'Submit your request for this open shift',
    submit: { icon: 'hand-left', label: 'Submit Shift Request' },
  },
};

/** Asks the schedulers for an open shift, or for a colleague's. */
export function RequestShiftForm({
  requestType,
  ...form
}: ShiftFormProps & { requestType: ShiftRequestType }) {
  // Only a coverage request may name a colleague. Clearing the name keeps ShiftForm from drawing
  // "Covering for" on a bid.
  const shift = requestType === 'coverage' ? form.shift : { ...form.shift, coveredName: undefined };
  // `shift` comes last so that it replaces the one in `form`. A type without an entry is worded as
  // an open bid.
  return (
    <ShiftForm {...form} {...(FORMS[requestType] ?? FORMS.open_bid)} shift={shift}>
      <Remark icon="information-circle" color={colors.hvRed}>
        Your request will be sent to scheduling for approval. You&apos;ll be notified once a decision is made.
      </Remark>
    </ShiftForm>
  );
}

/**
 * RequestShiftModal uses this one label for both request types.
 */
export const REQUEST_NOTE = {
  label: 'Add a note (optional)',
  placeholder: 'Add any notes here (optional)...',
};
