import type { RolloverEnd } from '@/api/shifts/rollovers';
import type { IconName } from '@/components/basics/Icon';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { EmptyState } from '@/components/states/EmptyState';

const ENDS: Record<RolloverEnd, { icon: IconName; title: string; message: string }> = {
  confirmed: {
    icon: 'checkmark-circle',
    title: "You've confirmed",
    message: 'We know that you are on-site. There is nothing more to do here.',
  },
  rejected: {
    icon: 'close-circle',
    title: "You said this isn't your shift",
    message: 'The check-in was undone. If you are there after all, check in.',
  },
  cancelled: {
    icon: 'time',
    title: 'Nothing left to confirm',
    message:
      'That check-in has ended. If you are on-site, make sure that you are checked in. If you weren’t there, tell your scheduler.',
  },
};

interface QuestionOverProps {
  end: RolloverEnd;
  onClose: () => void;
}

/** Says why the provider no longer needs to answer whether they are at their next shift. */
export function QuestionOver({ end, onClose }: QuestionOverProps) {
  return (
    <Screen maxWidth={FRAME_WIDTHS.narrow}>
      <EmptyState {...ENDS[end]} action={{ label: 'Close', onPress: onClose }} />
    </Screen>
  );
}
