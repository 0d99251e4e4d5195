/*
 * Shows a card that opens a sheet of release notes, and marks the card as new until the current
 * version has been opened on this device. The version last seen is kept in AsyncStorage and
 * compared once on mount; opening the sheet clears the mark and stores the current version. The
 * sheet lists static sections that unfold one by one, and the charting section also holds a button
 * to the training event. Buttons that lead elsewhere close the sheet before they navigate.
 */
import AsyncStorage from '@react-native-async-storage/async-storage';
import { useNavigation } from '@react-navigation/native';
import { useEffect, useState } from 'react';
import { Animated, ScrollView } from 'react-native';

import { trainingEvent } from '@/api/events/training';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Icon } from '@/components/basics/Icon';
import { IconDisc } from '@/components/basics/IconDisc';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { TouchableCard } from '@/components/basics/TouchableCard';
import { BottomSheetModal } from '@/components/overlays/BottomSheetModal';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { swing } from '@/components/states/swing';
import { useLoadedOverScreens } from '@/contexts/data/useLoaded';
import { colors, spacing } from '@/theme/tokens';

import { BETA_SHEET_VERSION, CHARTING, RELEASE_NOTES, UPDATED_ON, type NotesSection } from './releaseNotes';

/**
 * Holds the version string that was last opened. A newer version overwrites it, so there is one
 * entry however many versions come.
 */
const SEEN_KEY = 'sentrova_beta_sheet_seen_version';

/** Tells beta testers what has changed and what to try. */
export function BetaBannerCard() {
  const [isOpen, setOpen] = useState(false);
  // Starts as false so that notes already seen don't flash as new while storage is being read. If
  // the read fails, it stays false.
  const [isUnseen, setUnseen] = useState(false);
  // Storage answers null when nothing was ever saved. That differs from the current version, so a
  // new install shows the mark too.
  useEffect(() => {
    void AsyncStorage.getItem(SEEN_KEY)
      .then((seen) => setUnseen(seen !== BETA_SHEET_VERSION))
      .catch(() => {});
  }, []);

  // The mark is cleared before the write and doesn't wait for it. If the write fails, the notes
  // count as unseen again the next time the card mounts.
  function open() {
    setOpen(true);
    if (!isUnseen) return;
    setUnseen(false);
    AsyncStorage.setItem(SEEN_KEY, BETA_SHEET_VERSION).catch(() => {});
  }
  return (
    <>
      <TouchableCard accessibilityLabel="What's New in Beta" onPress={open}>
        <Row gap={12}>
          <Pulsing isPulsing={isUnseen}>
            <IconDisc icon="flask-outline" color={colors.hvBlue} size={44} />
          </Pulsing>
          <Column fill gap={2}>
            <Text weight="semiBold">{"What's New in Beta"}</Text>
            <Text size="note" color="textQuiet">
              {isUnseen ? "Updated — see what's changed" : 'Recent updates & features to test'}
            </Text>
          </Column>
          {isUnseen && <Badge isFilled label="NEW" tone={colors.hvRed} />}
          <Icon name="chevron-forward" color="textQuiet" />
        </Row>
      </TouchableCard>
      <BottomSheetModal visible={isOpen} onClose={() => setOpen(false)} backgroundColor="background">
        <ReleaseNotes onClose={() => setOpen(false)} />
      </BottomSheetModal>
    </>
  );
}

function Pulsing({ isPulsing, children }: { isPulsing: boolean; children: React.ReactNode }) {
  // The initializer function runs once, so the same animated value serves for the life of the
  // component and no spare one is built on each render.
  const [opacity] = useState(() => new Animated.Value(1));
  useEffect(() => {
    if (!isPulsing) return;
    const pulse = swing(opacity, { between: [1, 0.3], halfMs: 800 });
    pulse.start();
    // Runs when the pulsing ends or the card unmounts. Stopping alone would leave the icon at
    // whatever opacity it had reached, such as 0.45, so it is set back to full.
    return () => {
      pulse.stop();
      opacity.setValue(1);
    };
  }, [isPulsing, opacity]);
  return <Animated.View style={{ opacity }}>{children}</Animated.View>;
}

/**
 * The same onClose serves the header, the bug report button and the training button, so each of
 * them ends in the card's own open state.
 */
function ReleaseNotes({ onClose }: { onClose: () => void }) {
  const { navigate } = useNavigation();
  return (
    <>
      <ScreenHeader title="What's New in Beta" onClose={onClose} />
      <ScrollView
        contentContainerStyle={{
          width: '100%',
          maxWidth: FRAME_WIDTHS.text,
          alignSelf: 'center',
          padding: spacing.md,
          gap: spacing.md,
        }}
      >
        <Row gap="sm" justify="between">
          <Text shrink size="label" color="textSecondary">
            {UPDATED_ON}
          </Text>
          <Button
            kind="secondary"
            icon="bug"
            label="Report Bugs"
            onPress={() => {
              // The open state belongs to the card, and navigating doesn't change it. Without this
              // call it would still be true when the user comes back to a dashboard that stayed
              // mounted.
              onClose();
              navigate('Report');
            }}
          />
        </Row>
        <Text color="textSecondary">
          {"Tap each section below to see what's new and what to try. Your feedback helps us ship faster."}
        </Text>
        {RELEASE_NOTES.map((section) => (
          <Notes key={section.title} section={section}>
            {section.title === CHARTING && <TrainingButton onOpen={onClose} />}
          </Notes>
        ))}
      </ScrollView>
    </>
  );
}

/**
 * Each section keeps its own open state, so several can be open together. The children mount only
 * while it is open, which means the training event isn't asked for until the charting section is
 * unfolded.
 */
function Notes({ section, children }: { section: NotesSection; children: React.ReactNode }) {
  const [isOpen, setOpen] = useState(false);
  const { title, badge, news, toTry } = section;
  return (
    <Column background="surface" border radius="md">
      <Touchable aria-expanded={isOpen} onPress={() => setOpen(!isOpen)}>
        <Row gap="sm" pad="md">
          <Icon name={isOpen ? 'chevron-down' : 'chevron-forward'} />
          <Text fill size="action" weight="semiBold">
            {title}
          </Text>
          <Badge label={badge} tone={badge === 'NEW' ? 'primary' : colors.hvBlue} />
        </Row>
      </Touchable>
      {isOpen && (
        <Column gap="md" padX="md" style={{ paddingBottom: spacing.md }}>
          <Bullets title="What's new" lines={news} />
          <Bullets title="Try it" lines={toTry} />
          {children}
        </Column>
      )}
    </Column>
  );
}

/**
 * The text of a line is its key, so a line must not occur twice in one list. The bullet sign is
 * hidden from screen readers.
 */
function Bullets({ title, lines }: { title: string; lines: string[] }) {
  return (
    <Column gap="xs">
      <SectionTitle title={title} />
      {lines.map((line) => (
        <Row key={line} gap="sm" align="start">
          <Text aria-hidden>•</Text>
          <Text fill>{line}</Text>
        </Row>
      ))}
    </Column>
  );
}

function TrainingButton({ onOpen }: { onOpen: () => void }) {
  const { navigate } = useNavigation();
  const { data: event, failed } = useLoadedOverScreens(trainingEvent);
  // No data and no failure means that the read is still under way. Any other lack of an event
  // gives a disabled button that says "Unavailable".
  const isLoading = event === undefined && !failed;
  const name = event?.eventName ?? '';

  function open() {
    // Besides guarding the press, this narrows the type, so that the event's id can be read below.
    if (!event) return;
    onOpen();
    navigate('EventPage', { eventBubbleId: event.eventId, eventName: name });
  }
  return (
    <Button
      label={event ? `Open ${name} →` : isLoading ? 'Open' : 'Unavailable'}
      busy={isLoading}
      disabled={!event}
      onPress={open}
    />
  );
}
