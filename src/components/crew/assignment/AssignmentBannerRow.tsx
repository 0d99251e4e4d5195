import { useState } from 'react';

import { Badge } from '@/components/basics/Badge';
import { useActiveAssignment } from '@/contexts/crew/ActiveAssignmentProvider';
import { useEventUseCad, useFlagdownContext } from '@/contexts/crew/useFlagdownContext';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useNow } from '@/lib/time/useNow';
import { showAlert } from '@/services/alert';
import { colors, spacing } from '@/theme/tokens';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { NavigationSheet } from '@/components/maps/NavigationSheet';

import { FlagdownSheet } from '../flagdown/FlagdownSheet';
import { TentInfoSheet } from '../tent/TentInfoSheet';
import { AssignmentBanner } from './AssignmentBanner';
import { mealTimer } from './mealTimer';

const AMBER = '#F5A623';
const GREEN = '#2ECC71';

interface AssignmentBannerRowProps {
  marginTop?: number;
  /** Beside the post's name, such as the distance. */
  postSubtitle?: string;
  /** In place of the way to the post. */
  onPostPress?: () => void;
  enableFlagdown?: boolean;
}

/** Where a crew member stands as long as there is no call. */
export function AssignmentBannerRow({
  marginTop = spacing.sm,
  enableFlagdown = false,
  ...post
}: AssignmentBannerRowProps) {
  const { hasActiveIncident, unitId, unitStatus, isOos } = useActiveAssignment();
  const canReport = useMayFlagDown() && enableFlagdown;
  const [isReporting, setReporting] = useState(false);
  const place = usePlace(post);
  const content =
    unitId && unitStatus === 'Start of Shift' ? (
      <StartOfShift />
    ) : isOos ? (
      <OutOfService />
    ) : place || canReport ? (
      <Row gap="sm" wrap align="stretch">
        {place}
        {canReport && (
          <Button label="Flag Down" icon="flag" kind="caution" onPress={() => setReporting(true)} />
        )}
      </Row>
    ) : null;
  return (
    <>
      {content && !hasActiveIncident && <Column style={{ marginTop }}>{content}</Column>}
      {/* Stays open when dispatch sends the crew elsewhere: the patient is still there. */}
      <FlagDown isOpen={isReporting} onClose={() => setReporting(false)} />
    </>
  );
}

function StartOfShift() {
  const { unitId, unitIdSearchable, requestReadyUp } = useActiveAssignment();
  return (
    <AssignmentBanner
      icon="play"
      color={colors.hvRed}
      title={`Unit ${unitIdSearchable ?? unitId}`}
      caption="START OF SHIFT"
    >
      <Button
        label="Start of Shift"
        icon="arrow-forward"
        accessibilityLabel="Start of shift"
        onPress={requestReadyUp}
      />
    </AssignmentBanner>
  );
}

function OutOfService() {
  const { unitStatus, oosReason, oosLocation, statusChangedAt } = useActiveAssignment();
  const mealSince = unitStatus === 'OOS - Meal Break' ? statusChangedAt : null;
  return (
    <AssignmentBanner
      icon="pause"
      color={AMBER}
      title={(oosReason ?? 'Out of Service').replace('OOS - ', '')}
      caption="OUT OF SERVICE"
      detail={oosLocation}
      right={mealSince && <MealTimer since={mealSince} />}
    />
  );
}

function MealTimer({ since }: { since: string }) {
  const { text, isOver } = mealTimer(since, useNow(true, 1000));
  return <Badge isFilled label={text} tone={isOver ? colors.hvRed : '#000000'} />;
}

function usePlace({
  postSubtitle,
  onPostPress,
}: Pick<AssignmentBannerRowProps, 'postSubtitle' | 'onPostPress'>) {
  const { currentPost, facilityAssignment } = useActiveAssignment();
  if (currentPost) return <Post name={currentPost} subtitle={postSubtitle} onPress={onPostPress} />;
  return facilityAssignment?.facilityName ? <Facility /> : null;
}

interface PostProps {
  name: string;
  subtitle?: string;
  onPress?: () => void;
}

function Post({ name, subtitle, onPress }: PostProps) {
  const { postLocation } = useActiveAssignment();
  const [isOpen, setOpen] = useState(false);
  const location = postLocation?.lat && postLocation.lng ? postLocation : null;

  function openWay() {
    if (location) setOpen(true);
    else showAlert('No Coordinates', 'Location coordinates not available for this post.');
  }

  return (
    <>
      <AssignmentBanner
        icon="location"
        color={GREEN}
        title={[name, subtitle].filter(Boolean).join(' · ')}
        caption="ASSIGNED POST"
        action="navigate"
        onPress={onPress ?? openWay}
      />
      {location && !onPress && (
        <NavigationSheet
          visible={isOpen}
          onClose={() => setOpen(false)}
          sheetTitle="Post Details"
          label="ASSIGNED POST"
          title={name}
          location={location}
          accentColor={GREEN}
        />
      )}
    </>
  );
}

function Facility() {
  const { user } = useAuth();
  const { facilityAssignment } = useActiveAssignment();
  const [isOpen, setOpen] = useState(false);
  if (!facilityAssignment) return null;
  const { facilityName, facilityBubbleId, role } = facilityAssignment;
  return (
    <>
      <AssignmentBanner
        icon="home"
        color={colors.hvRed}
        title={[facilityName, role].filter(Boolean).join(' · ')}
        caption="FACILITY ASSIGNMENT"
        action="chevron-forward"
        onPress={() => setOpen(true)}
      />
      <TentInfoSheet
        visible={isOpen}
        onClose={() => setOpen(false)}
        facilityBubbleId={facilityBubbleId}
        viewerRole={role}
        viewerBubbleUserId={user?.userId ?? null}
      />
    </>
  );
}

/** Crews that are free report patients, at events with a dispatch board. */
function useMayFlagDown(): boolean {
  const { unitId, unitStatus, eventId, facilityAssignment } = useActiveAssignment();
  const isDispatched = useEventUseCad(eventId ?? facilityAssignment?.eventId ?? null);
  return isDispatched && (unitId ? unitStatus === 'Available' : facilityAssignment !== null);
}

function FlagDown({ isOpen, onClose }: { isOpen: boolean; onClose: () => void }) {
  const { user } = useAuth();
  const { unitBubbleId, unitIdSearchable, eventId, facilityAssignment, refresh } = useActiveAssignment();
  return (
    <FlagdownSheet
      visible={isOpen}
      onClose={onClose}
      onSuccess={() => void refresh()}
      context={useFlagdownContext(unitBubbleId, unitIdSearchable, eventId, facilityAssignment)}
      userId={user?.userId ?? ''}
      userInitials={user?.firstName.slice(0, 2).toUpperCase() || 'FD'}
    />
  );
}
