/*
 * Merges several reads into one sorted list of things to act on, and names the reads that failed
 * below it. One hook starts only the reads that the user's rights and assignment call for and
 * turns their results into items of a common shape. Another hook maps a pressed item to the screen
 * that deals with it. A failed part doesn't hide the items of the others.
 */
import { useNavigation } from '@react-navigation/native';
import { View } from 'react-native';

import {
  guardianAnswers,
  incomingUnits,
  pendingDeletions,
  transferRequests,
  unfinishedHours,
} from '@/api/home/attention';
import {
  compareItems,
  deletionItem,
  guardianItem,
  incomingUnitItem,
  missedCheckOutItem,
  transferItem,
  type AttentionItem,
} from '@/api/home/attentionItems';
import { Column, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Icon } from '@/components/basics/Icon';
import { IconDisc } from '@/components/basics/IconDisc';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { Touchable } from '@/components/basics/Touchable';
import { useColor } from '@/components/basics/useColor';
import { useOpenChart } from '@/components/charts/useOpenChart';
import { useActiveAssignment } from '@/contexts/crew/ActiveAssignmentProvider';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useServerNow } from '@/contexts/data/useServerNow';
import { useEventZone } from '@/contexts/events/useEventZone';
import { useAuth } from '@/contexts/session/AuthProvider';
import { countOf } from '@/lib/text/countOf';
import { colors } from '@/theme/tokens';

import { useMissingCards } from './homeReads';

/**
 * The lowest level that sees deletion requests. Level 5 does; level 4 does only with the right to
 * audit charts.
 */
const DECIDES_FROM = 5;
/**
 * Without "as const" the names would widen to plain strings, and the color props couldn't check
 * them.
 */
const COLORS = { info: colors.hvBlue, warning: 'alert', error: 'destructive' } as const;

/** What somebody should act on now, the most urgent first. Nothing when there is nothing. */
export function AttentionItemsSection() {
  const { items, unread } = useAttentionItems();
  const open = useOpenItem();
  // A failure alone keeps the section on screen, without a count. While the first reads are still
  // under way there is neither an item nor a failure, so nothing shows.
  if (items.length === 0 && unread.length === 0) return null;
  return (
    <Column gap="sm">
      <SectionTitle
        title="Needs Your Attention"
        action={
          items.length > 0 && (
            <Text size="note" color="textSecondary">
              {countOf(items.length, 'item')}
            </Text>
          )
        }
      />
      {items.map((item) => (
        <ItemRow key={item.id} item={item} onPress={() => void open(item)} />
      ))}
      {unread.length > 0 && <Unread parts={unread} />}
    </Column>
  );
}

function ItemRow({ item, onPress }: { item: AttentionItem; onPress: () => void }) {
  const color = COLORS[item.severity];
  // The stripe is a plain View whose style needs a resolved color, while the disc takes the
  // color's name.
  const backgroundColor = useColor(color);
  return (
    <Touchable accessibilityLabel={item.title} accessibilityHint={item.subtitle} onPress={onPress}>
      <Row align="stretch" background="surface" border radius="md" style={{ overflow: 'hidden' }}>
        <View style={{ width: 3, backgroundColor }} />
        <Row fill pad={12} gap={12}>
          <IconDisc icon={item.icon} color={color} size={40} />
          <Column fill gap={2}>
            <Text weight="semiBold">{item.title}</Text>
            <Text size="label" color="textSecondary">
              {item.subtitle}
            </Text>
          </Column>
          <Icon name="chevron-forward" color="textQuiet" />
        </Row>
      </Row>
    </Touchable>
  );
}

/**
 * The name is set into the sentence "Couldn't load: …", so it reads as a lowercase noun. The
 * button refreshes just the parts that are listed.
 */
interface UnreadPart {
  name: string;
  refresh: () => void;
}

/** Names what didn't load, so that nobody misses a patient. */
function Unread({ parts }: { parts: UnreadPart[] }) {
  return (
    <Card aria-live="polite">
      <Row gap="sm">
        <Icon name="cloud-offline-outline" color="alert" />
        <Text fill size="label">{`Couldn't load: ${parts.map(({ name }) => name).join(', ')}.`}</Text>
        <TextButton label="Try again" onPress={() => parts.forEach(({ refresh }) => refresh())} />
      </Row>
    </Card>
  );
}

function useAttentionItems() {
  const { user, userProfile } = useAuth();
  const { eventId: unitsEvent, facilityAssignment: tent } = useActiveAssignment();
  const now = useServerNow();
  // The unit's event goes before the tent's. An empty id counts as none, and null switches off the
  // reads that need an event.
  const eventId = unitsEvent || tent?.eventId || null;
  const zone = useEventZone(eventId);
  const userId = user?.userId;
  const decides =
    userProfile !== null && (userProfile.levelNumber >= DECIDES_FROM || userProfile.chartAuditing);

  // Hooks can't be skipped, so a read that doesn't apply is passed as null and its data falls back
  // to an empty list below.
  const hours = useLoaded(user?.chatUserId ? unfinishedHours(user.chatUserId, user.userId) : null);
  const facilityName = tent?.facilityName ?? '';
  // The assertion on tent holds because a facility name that isn't empty can only have come from
  // it.
  const units = useLoaded(
    eventId && facilityName
      ? incomingUnits({ eventId, facilityName, locationId: tent!.incidentLocationBubbleId })
      : null,
  );
  const facilityId = userProfile?.charting && tent?.facilityBubbleId;
  // Either all three ids or something falsy, so that neither read below starts with a part
  // missing. "as const" keeps the tuple's length, which the spread into the parameters needs.
  const ofTent = eventId && userId && facilityId ? ([eventId, facilityId, userId] as const) : null;
  const transfers = useLoaded(ofTent && transferRequests(...ofTent));
  const guardians = useLoaded(ofTent && guardianAnswers(...ofTent));
  const deletions = useLoaded(eventId && decides ? pendingDeletions(eventId) : null);

  // The flatMap drops hours that give no item: three entries of which one is a missed check-out
  // make one row. Sorting in place is harmless here, since the array is built anew on each render
  // and isn't the loaded data.
  const items = [
    ...(hours.data ?? []).flatMap((one) => missedCheckOutItem(one, now) ?? []),
    ...(units.data ?? []).map((unit) => incomingUnitItem(unit, facilityName)),
    ...(transfers.data ?? []).map(transferItem),
    ...(guardians.data ?? []).map((chart) => guardianItem(chart, zone)),
    ...(deletions.data ?? []).map(deletionItem),
  ].sort(compareItems);
  // The spread brings in each read's failed flag and refresh function. useMissingCards is a hook,
  // so this list has to be built on each render without a condition before it.
  const unread = [
    { name: 'unfinished hours', ...hours },
    { name: 'incoming units', ...units },
    { name: 'transfer requests', ...transfers },
    { name: "guardians' answers", ...guardians },
    { name: 'deletion requests', ...deletions },
    ...useMissingCards(),
  ].filter(({ failed }) => failed);
  return { items, unread };
}

/**
 * The receiving screen gets the event and facility of the current assignment, not values stored in
 * the item.
 */
function useOpenItem() {
  const { navigate } = useNavigation();
  const openChart = useOpenChart();
  const { eventId: unitsEvent, facilityAssignment: tent } = useActiveAssignment();
  return ({ opens }: AttentionItem) => {
    switch (opens.what) {
      case 'check out': {
        const { timesheetId, scheduledEnd, checkInTime, timeZone: eventTimeZone } = opens.hours;
        // Hours without a planned end use the check-in time instead, so a check-in at 08:00 with
        // no schedule passes 08:00 for both.
        const times = { scheduledEnd: scheduledEnd ?? checkInTime, checkInTime };
        return navigate('MissedCheckOut', { timesheetId, eventTimeZone, ...times });
      }
      case 'hours':
        return navigate('TimesheetDetail', { entryId: opens.timesheetId });
      case 'receive':
        return navigate('ReceiveFromUnit', {
          eventId: unitsEvent || tent?.eventId,
          facilityName: tent?.facilityName,
        });
      case 'chart':
        return openChart(opens, opens.tab);
    }
  };
}
