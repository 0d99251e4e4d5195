/*
 * Asks providers when they will arrive and whether to share that and be reminded on site, then
 * hands the answers to the caller. `OnMyWaySheet` only supplies the colors and the rising sheet,
 * while `Announcement` holds the choice as state. Each chip and switch changes one part of that
 * choice, and nothing leaves the sheet until the confirm button passes it to `onConfirm`.
 */
import { useState } from 'react';
import { ScrollView, useWindowDimensions, View } from 'react-native';

import {
  arrivalIn,
  DEFAULT_ON_MY_WAY,
  ETA_CHOICES,
  formatETA,
  type OnMyWayChoice,
} from '@/api/shifts/travel';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { OriginalColors } from '@/theme/AppSettings';
import { colors, spacing } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { Button } from '../basics/Button';
import { Text } from '../basics/Text';
import { TouchableChoice } from '../basics/TouchableChoice';
import { SwitchRow } from '../lists/SwitchRow';
import { RisingSheet } from '../overlays/RisingSheet';

/** The least height in which the buttons can stay in place. */
const MIN_HEIGHT = 300;

interface OnMyWaySheetProps extends AnnouncementProps {
  visible: boolean;
}

interface AnnouncementProps {
  eventName?: string;
  scheduledStart?: string;
  /** The event's time zone. */
  timeZone?: string | null;
  /** While the last announcement is being sent. */
  acting?: boolean;
  /**
   * Called by the Cancel button and also by the sheet itself.
   */
  onClose: () => void;
  /** Called with the provider's choice. The caller closes the sheet. */
  onConfirm: (choice: OnMyWayChoice) => void;
}

/** Where providers say that they have set out, and when they will arrive. The sheet begins anew each time it opens. */
export function OnMyWaySheet({ visible, ...announcement }: OnMyWaySheetProps) {
  // The choice is kept in `Announcement` and not here, because state at this level would outlast a
  // closed sheet and bring back the old answers.
  return (
    <OriginalColors mode="dark">
      <RisingSheet visible={visible} onClose={announcement.onClose} mostHeight="90%">
        <Announcement {...announcement} />
      </RisingSheet>
    </OriginalColors>
  );
}

/**
 * The two callbacks are gathered in `on`, and everything else is read by name.
 */
function Announcement({ eventName, scheduledStart, timeZone, acting, ...on }: AnnouncementProps) {
  const [choice, setChoice] = useState(DEFAULT_ON_MY_WAY);
  // The arrival is worked out when the sheet's content mounts and again when a chip is tapped, not
  // on each render, so flipping a switch doesn't move the time shown. It serves only the text: the
  // caller gets the minutes and not this time.
  const [arrival, setArrival] = useState(() => arrivalIn(DEFAULT_ON_MY_WAY.etaMinutes));
  // Builds on the choice of the current render, so a second call in the same handler would undo
  // the first. Pass all changes in one call.
  const change = (changes: Partial<OnMyWayChoice>) => setChoice({ ...choice, ...changes });
  const { height, fontScale } = useWindowDimensions();
  // Dividing by the font scale measures the window in terms of its text. A height of 700 at normal
  // size stays 700, and the buttons stay in place. A height of 360 at one and a half times the
  // size counts as 240, and the buttons scroll with the content, which would otherwise have hardly
  // any room.
  const isLow = height / fontScale < MIN_HEIGHT;
  const start = formatETA(scheduledStart ?? '', timeZone);

  // Both states must change together, or the sentence about the arrival would contradict the
  // chosen chip.
  function chooseEta(etaMinutes: number) {
    change({ etaMinutes });
    setArrival(arrivalIn(etaMinutes));
  }
  // Built once and placed in one of two spots below, either at the end of the scrolling content or
  // under it. While the announcement is being sent, Cancel is disabled too. Confirming gets twice
  // the share of the spare width, and with large text the buttons wrap and neither grows wider
  // than the row.
  const buttons = (
    <Row wrap gap="sm" pad="md">
      <View style={{ flexGrow: 1, maxWidth: '100%' }}>
        <Button kind="secondary" label="Cancel" disabled={acting} onPress={on.onClose} />
      </View>
      <View style={{ flexGrow: 2, maxWidth: '100%' }}>
        <Button
          kind="go"
          icon="car"
          label="I'm on my way"
          busy={acting}
          onPress={() => on.onConfirm(choice)}
        />
      </View>
    </Row>
  );
  // The scroll view may shrink and the buttons below it don't, so a long content scrolls and the
  // buttons stay in view.
  return (
    <>
      <ScrollView style={{ flexShrink: 1 }} contentContainerStyle={{ padding: spacing.md, paddingTop: 0 }}>
        <Column gap="md">
          <Column align="center" gap="xs">
            <Text size="title" weight="bold" align="center" heading={1}>
              On My Way
            </Text>
            <Text size="label" color="textSecondary" align="center">
              {(eventName || 'Your shift') + (start && ` · starts ${start}`)}
            </Text>
          </Column>
          <Column>
            <SectionTitle title="ETA" />
            <Text
              size="label"
              color="textSecondary"
            >{`You'll arrive around ${formatETA(arrival, timeZone)}.`}</Text>
          </Column>
          <Row wrap gap="sm" role="radiogroup">
            {ETA_CHOICES.map((minutes) => (
              <EtaChip
                key={minutes}
                minutes={minutes}
                isChosen={minutes === choice.etaMinutes}
                onPress={() => chooseEta(minutes)}
              />
            ))}
          </Row>
          <Column background="card" radius="md" gap="xs">
            <SwitchRow
              icon="paper-plane"
              iconColor={colors.hvBlue}
              title="Share my ETA with the ops team"
              subtitle="They'll know when to expect you and can plan coverage."
              value={choice.shareEta}
              onValueChange={(shareEta) => change({ shareEta })}
            />
            <SwitchRow
              icon="location"
              iconColor="success"
              title="Remind me when I'm on site"
              subtitle="We'll buzz you the moment you arrive so you don't miss your check-in. We only watch for arrival at this event — nothing else."
              value={choice.arrivalReminder}
              onValueChange={(arrivalReminder) => change({ arrivalReminder })}
            />
          </Column>
        </Column>
        {isLow && buttons}
      </ScrollView>
      {!isLow && buttons}
    </>
  );
}

interface EtaChipProps {
  minutes: number;
  isChosen: boolean;
  onPress: () => void;
}

/**
 * Four chips fit in a row: 4 × 22% is 88%, which leaves the rest for the gaps, while a fifth would
 * need 110% and wraps. Growing then fills each row.
 */
function EtaChip({ minutes, isChosen, onPress }: EtaChipProps) {
  return (
    <TouchableChoice
      isChosen={isChosen}
      look="filled"
      color="success"
      background="card"
      border="inputBorder"
      onPress={onPress}
      style={{ flexGrow: 1, flexBasis: '22%' }}
    >
      <Text weight="semiBold" align="center" color={isChosen ? colors.background : 'textPrimary'}>
        {`${minutes} min`}
      </Text>
    </TouchableChoice>
  );
}
