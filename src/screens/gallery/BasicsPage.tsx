/*
 * Draws the basic controls of the app as a gallery page, in their kinds, sizes and states, under
 * the names of the components. `BasicsPage` lists the examples; those that need state are small
 * components of their own, so a press redraws that example and not the whole page. Controls that
 * are there to be looked at get `ignore` as their handler. Choices made in the examples are gone
 * once the page unmounts.
 */
import { useState } from 'react';

import { AnswerButton } from '@/components/basics/AnswerButton';
import { Avatar } from '@/components/basics/Avatar';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import { Chip } from '@/components/basics/Chip';
import { CountBadge } from '@/components/basics/CountBadge';
import { FigureCard } from '@/components/basics/FigureCard';
import { FloatingAddButton } from '@/components/basics/FloatingAddButton';
import { Switch } from '@/components/fields/Switch';
import { Icon } from '@/components/basics/Icon';
import { IconButton } from '@/components/basics/IconButton';
import { IconDisc } from '@/components/basics/IconDisc';
import { IconText } from '@/components/basics/IconText';
import { Logo } from '@/components/basics/Logo';
import { Section } from '@/components/basics/SectionTitle';
import { useAppToast } from '@/components/overlays/AppToastProvider';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { ThemeSwitch } from '@/components/basics/ThemeSwitch';
import { TouchableChoice } from '@/components/basics/TouchableChoice';
import { toggled } from '@/lib/toggled';
import { colors } from '@/theme/tokens';
import { textSizes, type TextSize } from '@/theme/typography';

import { Example, ignore } from './Example';

/**
 * A picture inside the URL itself, so the avatar needs no network or file. The SVG has to be
 * encoded: a raw `#`, as in `#2659D2`, would begin the fragment of the URL and cut the picture off
 * there. It draws a blue square with a white half circle of radius 3 at the bottom and a white
 * circle of radius 1.5 above it.
 */
const PHOTO = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 8 8"><path fill="#2659D2" d="M0 0h8v8H0z"/><path fill="#FFF" d="M1 8a3 3 0 0 1 6 0M4 1.5a1.5 1.5 0 1 1 0 3 1.5 1.5 0 1 1 0-3"/></svg>',
)}`;

/**
 * The samples cover edge cases that a change should keep. `CountBadge` gets one, two and four
 * digits; `Badge` gets named tones as well as hex colours; `Avatar` gets a photo, no photo, an
 * accented first letter, an empty name, a name of several words and a photo URL that holds no
 * image.
 */
export function BasicsPage() {
  return (
    <>
      <Example name="Text">
        <TextSizes />
      </Example>
      <Example name="Button, AnswerButton, TextButton">
        <Buttons />
      </Example>
      <Example name="IconButton, Icon">
        <Row gap="sm" wrap>
          <IconButton icon="add" label="Add" onPress={ignore} />
          <IconButton icon="call" label="Call" onPress={ignore} background="card" />
          <IconButton
            icon="send"
            label="Send"
            onPress={ignore}
            background="primary"
            color="primaryContrast"
          />
          <IconButton icon="trash-outline" label="Delete" onPress={ignore} color="destructive" />
          <IconButton icon="mic-off" label="Muted" onPress={ignore} background="card" disabled />
          <Icon name="medkit" color="success" size={28} />
        </Row>
      </Example>
      <Example name="FloatingAddButton">
        <Column background="surface" radius="md" style={{ height: 120 }}>
          <FloatingAddButton label="Add vitals" onPress={ignore} />
        </Column>
      </Example>
      <Example name="Badge, CountBadge">
        <Row gap="sm" wrap>
          <Badge label="Draft" />
          <Badge label="Invited" tone="info" />
          <Badge label="On duty" tone="success" icon="checkmark" />
          <Badge label="Expires soon" tone="warning" />
          <Badge label="Overdue" tone="danger" />
          <Badge label="Lifeguard" tone="#0EA5E9" />
          <Badge label="Priority 1" tone="#C22026" isFilled />
          <CountBadge count={3} />
          <CountBadge count={42} />
          <CountBadge count={1204} />
        </Row>
      </Example>
      <Example name="FigureCard">
        <Row gap="sm">
          <FigureCard label="Candidates" value={18} />
          <FigureCard label="Need attention" value={2} color="destructive" />
        </Row>
      </Example>
      <Example name="Section, SectionTitle, Card">
        <Section
          title="Crew"
          hint="Whoever has accepted."
          action={<TextButton label="See all" onPress={ignore} />}
        >
          <Card>
            <Row gap="sm" justify="between">
              <Text shrink weight="semiBold">
                Dana Whitfield
              </Text>
              <Badge label="On duty" tone="success" />
            </Row>
            <Text color="textSecondary">Paramedic · Gate 4</Text>
          </Card>
        </Section>
      </Example>
      <Example name="Chip">
        <Chips />
      </Example>
      <Example name="TouchableChoice">
        <Answers />
      </Example>
      <Example name="IconText">
        <IconText icon="location-outline">North Gate</IconText>
        <IconText icon="time-outline" size="label" color="textSecondary">
          18:00 – 23:30
        </IconText>
      </Example>
      <Example name="IconDisc, Logo, ThemeSwitch">
        <Row gap="sm" wrap>
          <IconDisc icon="medkit" color="success" />
          <IconDisc icon="calendar-outline" color="iconSecondary" size={36} />
          <Logo size={48} />
          <ThemeSwitch />
        </Row>
      </Example>
      <Example name="Avatar">
        <Row gap="sm" wrap>
          <Avatar name="Dana Whitfield" photo={PHOTO} />
          <Avatar name="Dana Whitfield" />
          <Avatar name="Élodie" />
          <Avatar name="" />
          <Avatar name="Marcus de la Cruz" size={72} />
          <Avatar name="Broken Photo" photo="data:image/png,nothing" size={32} />
        </Row>
      </Example>
      <Example name="Switch">
        <Switches />
      </Example>
      <Example name="AppToastProvider">
        <Toasts />
      </Example>
    </>
  );
}

/**
 * Takes the sizes from the theme, so a size added there shows up here by itself. `Object.keys`
 * gives plain strings, hence the cast, and a new array, so `reverse` leaves the theme as it is.
 * Sizes from 18 up are bold: 18 is, 17 is not.
 */
function TextSizes() {
  return (
    <Column gap="xs">
      {(Object.keys(textSizes) as TextSize[]).reverse().map((size) => (
        <Text key={size} size={size} weight={textSizes[size] >= 18 ? 'bold' : 'regular'}>
          {size} · First aid at Gate 4
        </Text>
      ))}
      <Text color="textSecondary">
        Secondary text explains. It may run over several lines, and still has room to breathe between them
        when it does so on a small phone.
      </Text>
    </Column>
  );
}

/**
 * `busy`, `disabled` and `missing` each get a button of their own, so that the three ways of not
 * being ready can be told apart. The longest label tests how a button copes with text that doesn't
 * fit one line on a phone. The answer buttons stretch to the same height when they share a row.
 */
function Buttons() {
  return (
    <Column gap="sm">
      <Button label="Check in" icon="log-in-outline" onPress={ignore} />
      <Button label="View details" kind="secondary" onPress={ignore} />
      <Button label="Not now" kind="plain" onPress={ignore} />
      <Button label="Reset the form" kind="caution" icon="refresh" onPress={ignore} />
      <Button label="Remove from shift" kind="destructive" icon="trash-outline" onPress={ignore} />
      <Button label="On My Way" kind="go" icon="car-outline" onPress={ignore} />
      <Button label="Check Out" kind="stop" icon="log-out-outline" onPress={ignore} />
      <Button label="Saving" busy onPress={ignore} />
      <Button label="Submit report" disabled onPress={ignore} />
      <Button label="Send" missing="Choose a reason first." onPress={ignore} />
      <Button label="Send this incident report to the medical director and the event lead" onPress={ignore} />
      <Row wrap gap="sm" align="stretch">
        <AnswerButton label="No longer" ink="textPrimary" line="inputBorder" onPress={ignore} />
        <AnswerButton label="Still interested" ink={colors.white} fill={colors.hvRed} onPress={ignore} />
      </Row>
      <Row gap="md">
        <TextButton label="Mark all read" onPress={ignore} />
        <TextButton
          accessibilityRole="link"
          label="Terms"
          size="note"
          color="textSecondary"
          onPress={ignore}
        />
      </Row>
    </Column>
  );
}

/**
 * `as const` keeps the names as literal types; a plain array would widen them to string, which
 * says nothing about which looks exist. Each name is also the key, the text and the stored value
 * of its choice.
 */
const LOOKS = ['filled', 'tinted', 'faint'] as const;

/**
 * Works as a set of checkboxes, so several looks can be chosen together. It starts with two of the
 * three chosen, and `faint` shows the unchosen state. The list is readonly: a press stores what
 * `toggled` returns instead of changing the old list.
 */
function Answers() {
  const [chosen, setChosen] = useState<readonly string[]>(['filled', 'tinted']);
  return (
    <Row gap="sm">
      {LOOKS.map((look) => (
        <TouchableChoice
          key={look}
          accessibilityRole="checkbox"
          isChosen={chosen.includes(look)}
          look={look}
          onPress={() => setChosen(toggled(chosen, look))}
          style={{ flex: 1 }}
        >
          <Text align="center">{look}</Text>
        </TouchableChoice>
      ))}
    </Row>
  );
}

/**
 * The first three chips share one name, so one of them is selected at a time, and pressing it
 * again leaves it selected. The small chip has a boolean of its own and goes both ways; its icon
 * and its selected state both come from `isPushed`, so they can't disagree.
 */
function Chips() {
  const [chosen, setChosen] = useState('All');
  const [isPushed, setPushed] = useState(true);
  return (
    <Row gap="sm" wrap>
      {['All', 'Messages', 'Alerts'].map((name) => (
        <Chip key={name} label={name} selected={name === chosen} onPress={() => setChosen(name)} />
      ))}
      <Chip
        small
        role="checkbox"
        icon={isPushed ? 'checkmark' : 'close'}
        label="Push"
        selected={isPushed}
        onPress={() => setPushed(!isPushed)}
      />
    </Row>
  );
}

/**
 * “Alerts” and “Quiet” show one boolean from two sides: turning “Quiet” on calls `setOn(false)`,
 * which turns “Alerts” off. The other three have a fixed value and `ignore`, so a press on
 * “Deadline” leaves its value at true although it is not disabled.
 */
function Switches() {
  const [on, setOn] = useState(true);
  return (
    <Row gap="md">
      <Switch label="Alerts" value={on} onValueChange={setOn} />
      <Switch label="Quiet" value={!on} onValueChange={(quiet) => setOn(!quiet)} />
      <Switch label="Deadline" value color="primary" onValueChange={ignore} />
      <Switch label="Locked on" value disabled onValueChange={ignore} />
      <Switch label="Locked off" value={false} disabled onValueChange={ignore} />
    </Row>
  );
}

/**
 * Toasts are shown from the press handlers, since a call while drawing would show one on each
 * render. The first passes a message alone, the second adds a line of detail and a kind.
 */
function Toasts() {
  const { showToast } = useAppToast();
  return (
    <Row gap="sm" wrap>
      <Button kind="secondary" label="Info" onPress={() => showToast('Copied to clipboard')} />
      <Button
        kind="secondary"
        label="Success"
        onPress={() =>
          showToast('Marked Not Interested', 'You can undo this anytime in My Responses.', 'success')
        }
      />
    </Row>
  );
}
