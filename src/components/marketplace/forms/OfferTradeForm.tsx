import { FormHint, ShiftForm, type ShiftFormProps } from './ShiftForm';

/** Posts one's own shift, so that a colleague may cover it. */
export function OfferTradeForm(form: ShiftFormProps) {
  return (
    <ShiftForm
      {...form}
      title="Offer Shift for Trade"
      subtitle="Post this shift on the trade board for coverage"
      submit={{ icon: 'swap-horizontal', label: 'Post for Trade' }}
    >
      <FormHint
        icon="warning"
        color="alert"
        text="You remain responsible for this shift until someone is approved to cover it. Make sure to check for updates."
      />
      <FormHint
        icon="people"
        color="textSecondary"
        text="Your shift will be visible to qualified team members who can request to cover it. All coverage requests require scheduling approval."
      />
    </ShiftForm>
  );
}

export const TRADE_NOTE = {
  label: 'Reason for trade (recommended)',
  placeholder: 'e.g., Family commitment, scheduling conflict...',
};
