/*
 * Turns a status or a list of flags into badges, with the words and colours that statusLooks holds
 * for them.
 */
import { Badge } from '../basics/Badge';

import { flagLooksOf, statusLookOf } from './statusLooks';

export function StatusBadge({ status }: { status: string }) {
  const { label, color } = statusLookOf(status);
  return <Badge label={label} tone={color} />;
}

interface FlagChipsProps {
  flags: readonly string[];
  /** Shows only these flags. */
  only?: readonly string[];
}

/**
 * Without only, the flags are filtered by themselves, so none is dropped. An empty only shows
 * nothing.
 */
export function FlagChips({ flags, only = flags }: FlagChipsProps) {
  return flagLooksOf(flags)
    .filter(({ flag }) => only.includes(flag))
    .map(({ flag, label, color, icon }) => <Badge key={flag} label={label} tone={color} icon={icon} />);
}
