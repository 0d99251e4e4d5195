import { AdminCompactRow, type AdminCompactRowProps } from './AdminCompactRow';
import { AdminShiftCard, type AdminShiftCardProps } from './AdminShiftCard';
import { ProviderShiftCard, type ProviderShiftCardProps } from './ProviderShiftCard';

type ShiftCardProps =
  | ({ variant: 'provider' } & ProviderShiftCardProps)
  | ({ variant: 'admin'; hideBorder?: false } & AdminShiftCardProps)
  | ({ variant: 'admin'; hideBorder: true } & AdminCompactRowProps);

/** One shift in a list, for those who staff it or for those who may take it. */
export function ShiftCard(props: ShiftCardProps) {
  if (props.variant === 'provider') return <ProviderShiftCard {...props} />;
  return props.hideBorder ? <AdminCompactRow {...props} /> : <AdminShiftCard {...props} />;
}
