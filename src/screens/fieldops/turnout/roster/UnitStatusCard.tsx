/*
 * Draws one tour as a card: its sign and status, its times, its crew and the buttons for what
 * comes next. `nextStepOf` weighs the tour against the equipment carried and picks between issuing
 * equipment and activating the unit; with any other answer neither button shows. Which person's
 * equipment is unfolded is decided by the parent, so opening one line closes another, even on a
 * different card. Activating and reloading are sent from here, each button tracking its own
 * request.
 */
import { View } from 'react-native';

import { getUnitStatusColor, getUnitStatusTextColor } from '@/api/dispatch/vocabulary';
import {
  activateUnitStartOfShift,
  reloadUnitCrewData,
  type UnitTour,
  type UnitTourCrewMember,
} from '@/api/turnout/crews';
import { nextStepOf } from '@/api/turnout/roster';
import type { CrewTurnout } from '@/api/turnout/turnouts';
import { Badge } from '@/components/basics/Badge';
import { Column, Disc, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import { Icon } from '@/components/basics/Icon';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { TextRoom } from '@/components/basics/TextRoom';
import { useTextRoom } from '@/components/basics/useTextRoom';
import { Touchable } from '@/components/basics/Touchable';
import { StatusChip } from '@/components/dispatch/StatusChip';
import { useSending } from '@/components/forms/useSending';
import type { LegacyUserId } from '@/lib/ids';
import { formatDayLocally } from '@/lib/time/days';
import { formatTime24 } from '@/lib/time/time24';
import { askFirst } from '@/services/ask';
import { spacing } from '@/theme/tokens';

import { HeldEquipment } from '../HeldEquipment';

/**
 * Serves as the chip's label, as the title of the question and as the key for the status colours,
 * so these three stay in step.
 */
const START_OF_SHIFT = 'Start of Shift';

interface UnitStatusCardProps {
  tour: UnitTour;
  eventId: string;
  /** What everybody at the event carries. */
  equipped: ReadonlyMap<LegacyUserId, CrewTurnout>;
  /** Whose equipment is unfolded: only one person's at a time. */
  opened: LegacyUserId | null;
  /**
   * Gets the person to unfold, or null to fold the open one.
   */
  onOpen: (providerId: LegacyUserId | null) => void;
  onIssueTurnout: () => void;
  onHistory: () => void;
  onDismiss: () => void;
}

/** One unit's tour, with the one thing that it needs next. */
export function UnitStatusCard({ tour, eventId, equipped, opened, ...on }: UnitStatusCardProps) {
  // The sign also goes into the accessibility labels of the buttons, because several cards show
  // buttons with the same visible text.
  const sign = tour.unitIdSearchable;
  // Worked out on each render, so the button changes as soon as new turnouts or a new tour arrive.
  const next = nextStepOf(tour, equipped);
  const signRoom = useTextRoom(80);
  const buttonRoom = useTextRoom(140);
  return (
    <Card style={{ flexGrow: 1 }}>
      <Column>
        <Row gap="sm">
          <Row fill wrap gap="sm">
            <Text size="title" weight="bold" heading={2} style={signRoom}>
              {sign}
            </Text>
            <Badge
              capitals
              isFilled
              label={tour.unitStatus}
              tone={getUnitStatusColor(tour.unitStatus)}
              ink={getUnitStatusTextColor(tour.unitStatus)}
            />
          </Row>
          <IconButton icon="close" label={`Dismiss ${sign}`} color="iconSecondary" onPress={on.onDismiss} />
        </Row>
        {tour.unitType && (
          <Text size="label" color="textSecondary">
            {tour.unitType}
          </Text>
        )}
      </Column>
      <Row gap="sm">
        <Moment label="Start" time={tour.tourStart} />
        <Icon name="arrow-forward" size={18} color="iconSecondary" />
        <Moment isEnd label="End" time={tour.tourEnd} />
      </Row>
      {tour.crew.map((member) => (
        <CrewLine
          key={member.providerId}
          member={member}
          turnout={equipped.get(member.providerId)}
          eventId={eventId}
          isOpen={member.providerId === opened}
          onOpen={on.onOpen}
        />
      ))}
      <Column gap="sm" style={{ marginTop: 'auto' }}>
        {next === 'equip' && (
          <Button
            icon="body-outline"
            label="Issue Equipment"
            accessibilityLabel={`Issue Equipment: ${sign}`}
            onPress={on.onIssueTurnout}
          />
        )}
        {next === 'activate' && <ActivateButton tour={tour} eventId={eventId} />}
        <Row wrap gap="sm">
          <View style={buttonRoom}>
            <ReloadButton tour={tour} eventId={eventId} />
          </View>
          <View style={buttonRoom}>
            <Button
              kind="secondary"
              icon="time-outline"
              label="Unit Log"
              accessibilityLabel={`Unit Log: ${sign}`}
              onPress={on.onHistory}
            />
          </View>
        </Row>
      </Column>
    </Card>
  );
}

/**
 * Shows one end of the tour. A missing time gives “--:--” and no date line. The date stands below
 * the time because a tour may end on another day than it starts.
 */
function Moment({ label, time, isEnd }: { label: string; time: string | null; isEnd?: boolean }) {
  const align = isEnd ? 'right' : 'left';
  return (
    <Column fill>
      <Text size="note" color="textSecondary" align={align}>
        {label}
      </Text>
      <Text weight="semiBold" align={align}>
        {time ? formatTime24(time) : '--:--'}
      </Text>
      {time && (
        <Text size="note" color="textSecondary" align={align}>
          {formatDayLocally(time, 'Jan 5')}
        </Text>
      )}
    </Column>
  );
}

interface CrewLineProps {
  member: UnitTourCrewMember;
  /**
   * Undefined for somebody who has no entry in the `equipped` map, which shows them as “Pending”.
   */
  turnout: CrewTurnout | undefined;
  eventId: string;
  isOpen: boolean;
  onOpen: UnitStatusCardProps['onOpen'];
}

/** A tap on somebody who carries equipment shows it. */
function CrewLine({ member, turnout, eventId, isOpen, onOpen }: CrewLineProps) {
  const { name, role, clockIn } = member;
  // Built once and used in both cases below, so people with and without equipment line up. The
  // minimum height of 44 keeps the line large enough to tap. Without a clock-in the note holds
  // just the role.
  const line = (
    <Row gap="sm" style={{ minHeight: 44 }}>
      <Disc
        size={10}
        background={turnout ? 'success' : 'textMuted'}
        style={{ opacity: turnout ? 1 : 0.25 }}
      />
      <Row fill wrap style={{ columnGap: spacing.sm }}>
        <TextRoom>
          <Text weight="medium">{name}</Text>
          <Text size="note" color="textSecondary">
            {clockIn ? `${role}  ·  Checked in ${formatTime24(clockIn)}` : role}
          </Text>
        </TextRoom>
        <Text size="label" weight="semiBold" color={turnout ? 'success' : 'textQuiet'}>
          {turnout ? 'Equipped' : 'Pending'}
        </Text>
      </Row>
      {turnout && <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} size={18} color="iconSecondary" />}
    </Row>
  );
  // Without equipment there is nothing to unfold, so the line is returned bare and can't be
  // tapped.
  if (!turnout) return line;
  // A tap on the open line sends null and folds it; a tap on a closed one sends this member's ID,
  // which replaces the one open before. The equipment sits outside the touchable, so that taps on
  // it don't fold the line.
  return (
    <Column gap="sm">
      <Touchable
        accessibilityLabel={`${name}, ${role}, Equipped`}
        aria-expanded={isOpen}
        onPress={() => onOpen(isOpen ? null : member.providerId)}
      >
        {line}
      </Touchable>
      {isOpen && (
        <Card background="background">
          <HeldEquipment turnout={turnout} eventId={eventId} />
        </Card>
      )}
    </Column>
  );
}

interface TourButtonProps {
  tour: UnitTour;
  eventId: string;
}

/**
 * Puts the unit into service after a question. The request starts from the answer “Activate”, not
 * from the tap on the chip.
 */
function ActivateButton({ tour, eventId }: TourButtonProps) {
  const { isSending, run } = useSending();
  const sign = tour.unitIdSearchable;
  // Sends the unit's `unitBubbleId`, while the messages name it by its sign. The result isn't
  // written to the tour here: the card shows a new status once the parent passes in a changed
  // tour.
  const activate = () =>
    run(() => activateUnitStartOfShift(eventId, tour.unitBubbleId), {
      failureTitle: 'Error',
      failureMessage: 'Failed to activate unit. Please try again.',
      success: () => ['Unit Activated', `${sign} is now Start of Shift.`],
    });
  // The chip is disabled while the request runs, so that a second tap can't ask and send again.
  // Its colours are those of the status the unit will get, not of the one it has now.
  return (
    <StatusChip
      isLarge
      label={START_OF_SHIFT}
      accessibilityLabel={`${START_OF_SHIFT}: ${sign}`}
      color={getUnitStatusColor(START_OF_SHIFT)}
      textColor={getUnitStatusTextColor(START_OF_SHIFT)}
      disabled={isSending}
      onPress={() =>
        askFirst(
          START_OF_SHIFT,
          `Place ${sign} in Start of Shift status?\n\nThis will notify RidAru that the unit is operational.`,
          { yes: 'Activate', then: activate },
        )
      }
    />
  );
}

/**
 * Reloads the crew of this one unit, whereas the roster's regenerate button loads the whole
 * event's crews. It passes no success message, just the texts for a failure.
 */
function ReloadButton({ tour, eventId }: TourButtonProps) {
  const { isSending, run } = useSending();
  return (
    <Button
      kind="secondary"
      icon="refresh-outline"
      label="Reload"
      accessibilityLabel={`Reload: ${tour.unitIdSearchable}`}
      busy={isSending}
      onPress={() =>
        void run(() => reloadUnitCrewData(eventId, tour.unitBubbleId), {
          failureTitle: 'Error',
          failureMessage: 'Failed to reload unit data.',
        })
      }
    />
  );
}
