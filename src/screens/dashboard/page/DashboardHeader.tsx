import { Animated, StyleSheet, useWindowDimensions, View } from 'react-native';

import type { Shift } from '@/api/shifts/shift';
import { Column, Row } from '@/components/basics/Box';
import { Logo } from '@/components/basics/Logo';
import { ThemeSwitch } from '@/components/basics/ThemeSwitch';
import { WholeWords } from '@/components/basics/WholeWords';
import { NotificationBell } from '@/components/notifications/NotificationBell';
import { StickyHeader } from '@/components/screen/StickyHeader';
import { OldDataLine } from '@/components/states/OldDataLine';
import { RunningAdminTimesheet } from '@/components/timesheets/RunningAdminTimesheet';
import { useActiveAssignment } from '@/contexts/crew/ActiveAssignmentProvider';
import { useShift } from '@/contexts/shifts/ShiftProvider';
import { spacing } from '@/theme/tokens';

import { EventStrip } from '../console/EventStrip';
import { OtherCards } from '../otherCards';
import { CollapsedShiftChip } from './CollapsedShiftChip';
import { fading, type Collapse } from './useCollapse';

interface DashboardHeaderProps {
  collapse: Collapse;
  /** The margin on each side of the page. */
  margin: number;
  maxWidth: number;
  onHeightChange: (height: number) => void;
}

/** Stays over the page, with buttons that are always needed and the event where the user works. */
export function DashboardHeader({ collapse, margin, maxWidth, onHeightChange }: DashboardHeaderProps) {
  const { activeShift: shift, isLoadingShift, oldSince } = useShift();
  const { hasActiveIncident } = useActiveAssignment();
  const isAtWork = shift?.status === 'checked_in';
  const chipShift = !isAtWork && shift?.status !== 'checked_out' ? shift : null;
  return (
    <StickyHeader onHeightChange={onHeightChange}>
      <Column pointerEvents="box-none" style={{ marginHorizontal: margin - spacing.lg }}>
        <Row gap="sm" pointerEvents="box-none" maxWidth={maxWidth} style={{ minHeight: 48 }}>
          <Title collapse={collapse} shift={chipShift} />
          <ThemeSwitch />
          <NotificationBell place="DashboardTab" />
          <OtherCards place="header" />
        </Row>
        <Column maxWidth={maxWidth}>
          {isAtWork && (
            <View style={{ marginTop: spacing.sm }}>
              <EventStrip shift={shift} />
            </View>
          )}
          {/* The running timesheet stands below the event, so it waits until the shift is known. */}
          <View style={isLoadingShift && { display: 'none' }}>
            {!hasActiveIncident && <RunningAdminTimesheet marginTop={spacing.sm} />}
          </View>
        </Column>
      </Column>
      {/* The note about old data may come and go while somebody is about to check in, so it moves nothing. */}
      <View
        pointerEvents="none"
        style={{ position: 'absolute', top: '100%', left: 0, right: 0, marginTop: -spacing.sm }}
      >
        <OldDataLine since={oldSince} />
      </View>
    </StickyHeader>
  );
}

/** In narrower windows the title needs the logo's place. */
const ROOM_FOR_LOGO = 350;

/** The name of the page gives way to the shift whose card has gone up under it. */
function Title({ shift, collapse }: { shift: Shift | null; collapse: Collapse }) {
  const { progress, isCollapsed } = collapse;
  const { width, fontScale } = useWindowDimensions();
  const leaving = {
    opacity: fading(progress),
    transform: [{ translateX: progress.interpolate({ inputRange: [0, 1], outputRange: [0, -50] }) }],
  };
  return (
    <Row fill style={{ minHeight: 48 }}>
      <Animated.View
        pointerEvents="none"
        aria-hidden={shift !== null && isCollapsed}
        style={[{ flex: 1 }, shift && leaving]}
      >
        <Row gap="sm">
          {width / fontScale > ROOM_FOR_LOGO && <Logo size={30} />}
          <WholeWords
            fill
            size="headline"
            least="body"
            weight="bold"
            heading={1}
            numberOfLines={1}
            maxFontSizeMultiplier={1.5}
          >
            Dashboard
          </WholeWords>
        </Row>
      </Animated.View>
      {shift && (
        <Animated.View
          pointerEvents={isCollapsed ? 'box-none' : 'none'}
          style={[StyleSheet.absoluteFill, { opacity: progress }]}
        >
          {/* Until the shift shows, screen readers and the keyboard skip it. */}
          {isCollapsed && <CollapsedShiftChip shift={shift} />}
        </Animated.View>
      )}
    </Row>
  );
}
