/*
 * Draws one shift as a card with status badges, times and a row of actions, or a skeleton or a
 * notice in its place. `ShownCard` reads the server's time once and hands the same `now` to
 * `Header` and `Actions`, so the badges and the buttons judge the same moment. What may be shown
 * at that moment is decided by the functions in `cardFacts` and `timing`, and the code here only
 * turns their answers into badges and buttons. Some actions run at once through `useShiftActions`,
 * while others open a sheet through `useCardSheets`.
 */
import type { ReactNode } from 'react';

import {
  firstTimeOf,
  getShiftState,
  lastTimeOf,
  minutesLate,
  startsIn,
  timeLeft,
  type ShiftState,
} from '@/api/shifts/cardFacts';
import type { Shift } from '@/api/shifts/shift';
import { getActionButtonVisibility, getConfirmationUrgency, getPreConfirmLabel } from '@/api/shifts/timing';
import { Badge } from '@/components/basics/Badge';
import { useShiftActions } from '@/contexts/shifts/useShiftActions';
import { useServerNow } from '@/contexts/data/useServerNow';
import { showAlert } from '@/services/alert';
import { colors, radii, spacing } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { GradientSurface } from '../basics/GradientSurface';
import { Icon, type IconName } from '../basics/Icon';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';
import { useColor, type ColorValue } from '../basics/useColor';
import { Notice } from '../states/Notice';

import { ShiftAction, ShiftActionRow, ShiftMark } from './ShiftActionRow';
import { ShiftCardSkeleton } from './ShiftCardSkeleton';
import { placeOf, useCardSheets } from './ShiftSheets';
import { ShiftTimes } from './ShiftTimes';

interface CurrentShiftCardProps extends Omit<ShownCardProps, 'shift'> {
  shift: Shift | null;
  loading: boolean;
}

/** One of the provider's shifts, with the actions that lead them through it. */
export function CurrentShiftCard({ shift, loading, ...card }: CurrentShiftCardProps) {
  // Loading comes first: even a shift that is already at hand gives way to the skeleton. The
  // notice shows only once loading is over and there is still no shift.
  if (loading) return <ShiftCardSkeleton />;
  if (shift) return <ShownCard shift={shift} {...card} />;
  return (
    <Surface>
      <Notice
        icon="calendar-outline"
        title="No Shifts Scheduled"
        message="You don't have any active or upcoming shifts"
      />
    </Surface>
  );
}

interface ShownCardProps {
  shift: Shift;
  /** Called for a tap on the card beside its actions. */
  onPress: () => void;
  /**
   * Without this callback, the card doesn't offer a trade.
   */
  onOfferTrade?: (shiftId: string) => void;
  /** The shift is already offered for trade. */
  tradePosted?: boolean;
}

/**
 * The actions stand beside the `Touchable` and not in it, so a tap on one of them doesn't also
 * open the shift. A shift that is checked out has no actions at all, not even the line that says
 * when they open.
 */
function ShownCard({ shift, onPress, ...trade }: ShownCardProps) {
  const now = useServerNow();
  return (
    <Surface>
      <Touchable onPress={onPress} style={{ padding: spacing.md, gap: 12 }}>
        <Header shift={shift} now={now} />
        <Column gap={2}>
          <Text size="title" weight="bold">
            {shift.eventName}
          </Text>
          <Text color="textSecondary">
            {[shift.facilityName || shift.venueName, shift.shiftType].filter(Boolean).join(' • ')}
          </Text>
        </Column>
        <ShiftTimes first={firstTimeOf(shift)} last={lastTimeOf(shift)} />
      </Touchable>
      {shift.status !== 'checked_out' && <Actions shift={shift} now={now} {...trade} />}
    </Surface>
  );
}

/**
 * The hidden overflow cuts the action row at the bottom to the card's round corners.
 */
function Surface({ children }: { children: ReactNode }) {
  const borderColor = useColor('cardBorder');
  return (
    <GradientSurface style={{ borderWidth: 1, borderColor, borderRadius: radii.lg, overflow: 'hidden' }}>
      {children}
    </GradientSurface>
  );
}

/**
 * `late` and `not_checked_in` share their label and icon and differ only in tone, because `Header`
 * adds the minutes in a badge of their own. The `Record` type makes a new state fail to compile
 * until it has an entry here.
 */
const STATES: Record<ShiftState, { label: string; icon: IconName; tone: ColorValue }> = {
  not_checked_in: { label: 'Not Checked In', icon: 'time', tone: 'primary' },
  late: { label: 'Not Checked In', icon: 'time', tone: 'error' },
  upcoming: { label: 'Upcoming', icon: 'calendar', tone: 'primary' },
  in_route: { label: 'On My Way', icon: 'walk', tone: colors.hvBlue },
  missed_check_in: { label: 'Missed Check-In', icon: 'alert-circle', tone: 'destructive' },
  checked_in: { label: 'Checked In', icon: 'checkmark-circle', tone: 'success' },
  checked_out: { label: 'Checked Out', icon: 'checkmark-done', tone: 'textSecondary' },
};

/**
 * The grounds of the two filled badges are fixed colors, so they don't change with the theme.
 */
const LATE_GROUND = '#D70015';
const TIME_LEFT_GROUND = '#1A7C3E';

function Header({ shift, now }: { shift: Shift; now: number }) {
  const state = getShiftState(shift, now);
  // A missed check-in has a badge that already says so, and the minutes are left out. Null means
  // not late. Zero would still show, as "Late 0 min", because the badge tests for null.
  const late = state === 'missed_check_in' ? null : minutesLate(shift, now);
  const left = shift.status === 'checked_in' ? timeLeft(shift, now) : null;
  // The countdown gives way to lateness and to work in progress. If `minutesLate` gives 5 for a
  // shift that still has `isUpcoming` set, the header says "Late 5 min" and doesn't announce a
  // start.
  const isAhead = shift.isUpcoming && late === null && shift.status !== 'checked_in';
  const ahead = isAhead ? startsIn(shift, now) : null;
  return (
    <Row gap="sm" align="start">
      <Row wrap fill gap="sm">
        <Badge {...STATES[state]} />
        {late !== null && <Badge icon="alert" label={`Late ${late} min`} isFilled tone={LATE_GROUND} />}
        {left && <Badge icon="time" label={left} isFilled tone={TIME_LEFT_GROUND} />}
        {ahead && (
          <Text shrink size="label" weight="semiBold" color="textSecondary">
            {ahead}
          </Text>
        )}
        {shift.techBagRequired && <Badge icon="medkit" label="Tech Bag" tone="primary" />}
      </Row>
      <Row style={{ minHeight: 30 }}>
        <Icon name="chevron-forward" color="textQuiet" />
      </Row>
    </Row>
  );
}

interface ActionsProps extends Omit<ShownCardProps, 'onPress'> {
  now: number;
}

/**
 * Collects the buttons and marks that fit the shift's status and the time. If none does, a quiet
 * line takes their place, provided there is a label for it.
 */
function Actions({ shift, now, onOfferTrade, tradePosted }: ActionsProps) {
  const { isBusy: isActing, isConfirming, ...actions } = useShiftActions(shift, 'card');
  const { openSheet, setsOutFor } = useCardSheets();
  // The second part covers a departure that is handled by the sheets and not by this card's own
  // hook. Comparing the ids keeps the cards of other shifts usable meanwhile.
  const isBusy = isActing || setsOutFor === shift.shiftId;
  const shows = getActionButtonVisibility(shift, now);
  const isBefore = shift.status === 'not_checked_in';
  // True until "On My Way" is offered. From then on, the confirmed mark, the trade offer and the
  // trade mark make room for it.
  const hasTime = isBefore && !shows.showOnMyWay;

  // The sheet opens only for a shift that has a place. Otherwise the provider is told why nothing
  // opens.
  function getDirections() {
    if (placeOf(shift)) openSheet('directions', shift);
    else showAlert('No Location', 'Location coordinates not available for this shift.');
  }

  const isUrgent = getConfirmationUrgency(shift, now) === 'high';
  // The order here is the order on the card. Entries that don't apply are falsy and are filtered
  // out, so the length tested below counts only what is shown. For example, a confirmed shift with
  // `hasTime`, a trade callback and no posted trade starts with the "Confirmed" mark and "Offer
  // Trade". The keys are needed because the row gets an array. Confirming has a busy flag of its
  // own, so it doesn't make the other buttons look busy.
  const items = [
    shows.showConfirm && (
      <ShiftAction
        key="confirm"
        icon="checkmark-circle"
        label="Confirm"
        color={isUrgent ? 'alert' : 'textPrimary'}
        isUrgent={isUrgent}
        busy={isConfirming}
        onPress={() => void actions.confirm()}
      />
    ),
    shift.confirmed && hasTime && (
      <ShiftMark key="confirmed" icon="checkmark-circle" label="Confirmed" color="success" />
    ),
    onOfferTrade && hasTime && !tradePosted && (
      <ShiftAction
        key="offer trade"
        icon="swap-horizontal"
        label="Offer Trade"
        color={colors.hvBlue}
        onPress={() => onOfferTrade(shift.shiftId)}
      />
    ),
    tradePosted && hasTime && (
      <ShiftMark key="trade posted" icon="swap-horizontal" label="Trade Posted" color="alert" />
    ),
    shows.showOnMyWay && isBefore && (
      <ShiftAction
        key="on my way"
        icon="car"
        label="On My Way"
        color={colors.hvRed}
        busy={isBusy}
        onPress={() => openSheet('on my way', shift)}
      />
    ),
    shows.showGetDirections && (
      <ShiftAction
        key="directions"
        icon="navigate"
        label="Get Directions"
        color={colors.hvRed}
        onPress={getDirections}
      />
    ),
    shows.showCheckIn && (
      <ShiftAction
        key="check in"
        icon="log-in"
        label="Check In"
        color={colors.hvRed}
        busy={isBusy}
        onPress={() => void actions.checkIn()}
      />
    ),
    shows.showCheckOut && (
      <ShiftAction
        key="check out"
        icon="log-out"
        label="Check Out"
        color={colors.hvRed}
        busy={isBusy}
        onPress={() => void actions.checkOut()}
      />
    ),
    shift.status === 'checked_in' && (
      <ShiftAction
        key="undo"
        icon="arrow-undo"
        label="Undo Check-In"
        color="alert"
        disabled={isBusy}
        onPress={() => void actions.undoCheckIn()}
      />
    ),
  ].filter(Boolean);

  // This must test the filtered list, since the unfiltered one has the same length for every
  // shift.
  if (items.length === 0) return <OpensLater label={getPreConfirmLabel(shift, now)} />;
  return <ShiftActionRow>{items}</ShiftActionRow>;
}

/**
 * Without a label it draws nothing, so the card ends after the times and has no empty row.
 */
function OpensLater({ label }: { label: string | null }) {
  if (!label) return null;
  return (
    <ShiftActionRow>
      <Column fill pad="md" background="surface">
        <Text size="label" color="textQuiet" align="center" style={{ fontStyle: 'italic' }}>
          {label}
        </Text>
      </Column>
    </ShiftActionRow>
  );
}
