/*
 * Supplies the wording and warnings for posting one's own shift, and leaves layout to ShiftForm
 * and sending to the `onSubmit` it is given.
 */
import { Remark } from '../../states/Remark';
import { ShiftForm, type ShiftFormProps } from './ShiftForm';

/** Posts one's own shift, so that a colleague may cover it. */
export function OfferTradeForm(form: ShiftFormProps) {
  return (
    <ShiftForm
      {...form}
      title="Offer Shift for Trade"
      subtitle="Post this shift on the trade board for coverage"
      submit={{ icon: 'swap-horizontal', label: 'Post for Trade' }}
    >
      <Remark icon="warning" color="alert">
        You remain responsible for this shift until someone is approved to cover it. Make sure to check for
        updates.
      </Remark>
      <Remark icon="people" color="textSecondary">
        Your shift will be visible to qualified team members who can request to cover it. All coverage
        requests require scheduling approval.
      </Remark>
    </ShiftForm>
  );
}

/**
 * OfferTradeModal passes this to NoteModal, which builds the field. The reason is not enforced: a
 * blank one is submitted as undefined.
 */
export const TRADE_NOTE = {
  label: 'Reason for trade (recommended)',
  placeholder: 'e.g., Family commitment, scheduling conflict...',
};
