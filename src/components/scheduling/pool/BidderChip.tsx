/*
 * Shows one bidder as a checkbox with picture, name, role, age of the bid and load of the week,
 * and optionally a button to decline. Whether the chip is picked or disabled is decided by the
 * caller. The figures come from the bidder's stats, which may be absent and then show as dashes.
 * The functions at the end turn hours into colours and words, and the time of a bid into an age or
 * a date.
 */
import type { PoolBidder } from '@/api/scheduling/requests/pools';
import type { RequesterStats } from '@/api/scheduling/requests/workload';
import { Badge } from '@/components/basics/Badge';
import { formatDayLocally } from '@/lib/time/days';
import { formatShortAge } from '@/lib/time/relativeTime';
import { useAppSettings } from '@/theme/AppSettings';
import { tint } from '@/theme/tint';
import { colors } from '@/theme/tokens';
import { Column, Disc, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import type { ColorValue } from '@/components/basics/useColor';
import { WholeWords } from '@/components/basics/WholeWords';
import { useServerNow } from '@/contexts/data/useServerNow';
import { countOf } from '@/lib/text/countOf';

import { MemberPicture } from './MemberPicture';

interface BidderChipProps {
  bidder: PoolBidder;
  isPicked: boolean;
  disabled: boolean;
  onPress: () => void;
  /**
   * Left out when declining isn't possible at the moment; the button then disappears instead of
   * being disabled.
   */
  onDecline?: () => void;
}

/** Somebody who wants the shift, with what they work in that week. */
export function BidderChip({ bidder, isPicked, disabled, onPress, onDecline }: BidderChipProps) {
  // A picked chip gets a tinted background and a thicker border in dark mode, and the plain
  // highlight with a thin border otherwise.
  const isDark = useAppSettings().themeMode === 'dark';
  const picked = {
    background: isDark ? tint(colors.hvRed, '38') : 'highlight',
    border: 'primary',
    style: { borderWidth: isDark ? 2 : 1 },
  } as const;
  // The decline button sits beside the touchable area and not inside it. Somebody who can't be
  // picked can therefore still be declined, and declining doesn't toggle the checkbox.
  return (
    <Row radius="md" {...(isPicked ? picked : { background: 'surface', border: true })}>
      <Touchable
        accessibilityRole="checkbox"
        aria-checked={isPicked}
        disabled={disabled}
        onPress={onPress}
        style={{ flex: 1 }}
      >
        <Row gap={12} pad={10}>
          <Picture bidder={bidder} isPicked={isPicked} />
          <Row wrap fill style={{ columnGap: 8, rowGap: 4 }}>
            <Who bidder={bidder} />
            <Week stats={bidder.stats} />
          </Row>
        </Row>
      </Touchable>
      {onDecline && (
        <IconButton
          icon="close-circle-outline"
          label="Decline this bidder from the pool"
          color="iconSecondary"
          onPress={onDecline}
        />
      )}
    </Row>
  );
}

function Picture({ bidder, isPicked }: Pick<BidderChipProps, 'bidder' | 'isPicked'>) {
  // The check mark is positioned absolutely over the corner of the picture, so picking somebody
  // doesn't shift the text next to it.
  return (
    <Column>
      <MemberPicture name={bidder.userName} photo={bidder.photoUrl} size={40} />
      {isPicked && (
        <Disc size={18} background="primary" style={{ position: 'absolute', right: -4, bottom: -4 }}>
          <Icon name="checkmark" size={13} color="primaryContrast" />
        </Disc>
      )}
    </Column>
  );
}

function Who({ bidder: { userName, primaryRole, createdAt, reaffirmRequiredAt } }: { bidder: PoolBidder }) {
  // The age is measured against the server's time. It is empty for a missing or unreadable time,
  // and "Bid" is then left out together with its dot.
  const age = formatBidAge(createdAt, useServerNow());
  return (
    <Column gap={2} style={{ flexGrow: 1, flexShrink: 1, flexBasis: 160 }}>
      <WholeWords oneLine weight="semiBold">
        {userName || 'Unknown'}
      </WholeWords>
      <Text size="note" color="textQuiet">
        {`${primaryRole || 'Provider'}${age && ` · Bid ${age}`}`}
      </Text>
      {reaffirmRequiredAt && (
        <Row>
          <Badge icon="time-outline" label="Pending re-confirmation" tone="alert" />
        </Row>
      )}
    </Column>
  );
}

function Week({ stats }: { stats: RequesterStats | undefined }) {
  // The large figure is the assigned hours, but its colour judges the total: 22h assigned out of
  // 30h in total is shown as "22h" in the alert colour.
  return (
    <Column style={{ flexShrink: 1 }}>
      <Text size="heading" weight="bold" color={stats ? loadColor(stats) : 'textQuiet'}>
        {stats ? `${Math.round(stats.weeklyAssignedHours)}h` : '—h'}
      </Text>
      <Text size="caption" color="textQuiet">
        {stats ? countLine(stats) : '— shifts'}
      </Text>
    </Column>
  );
}

const MUCH_HOURS = 24;
export const TOO_MUCH_HOURS = 40;

function loadColor({ weeklyTotalHours }: RequesterStats): ColorValue {
  // Both limits are exclusive and apply before rounding: 24 is still success, 24.5 and 40 are
  // alert, and 40.4 is destructive, though a rounded total would read 40h.
  if (weeklyTotalHours > TOO_MUCH_HOURS) return 'destructive';
  return weeklyTotalHours > MUCH_HOURS ? 'alert' : 'success';
}

function countLine({ weeklyShiftCount, weeklyTotalHours, weeklyAssignedHours }: RequesterStats): string {
  const shifts = countOf(weeklyShiftCount, 'shift');
  // When all hours are assigned ones, the large figure already gives the total, so "this wk" is
  // enough: "1 shift · this wk" against "2 shifts · 30h total".
  const isAllKnown = weeklyTotalHours === weeklyAssignedHours;
  return `${shifts} · ${isAllKnown ? 'this wk' : `${Math.round(weeklyTotalHours)}h total`}`;
}

const WEEK_MS = 7 * 24 * 60 * 60 * 1000;

function formatBidAge(time: string | undefined, now: number): string {
  // Date.parse gives NaN for text it can't read. Without this check such a time would fail the
  // comparison below and go on to be formatted as a date.
  if (!time || Number.isNaN(Date.parse(time))) return '';
  // A time slightly ahead of now gives a negative difference and still counts as recent. A bid
  // exactly seven days old already gets a date.
  if (now - Date.parse(time) < WEEK_MS) return formatShortAge(time, now);
  return formatDayLocally(time, 'Jan 5');
}
