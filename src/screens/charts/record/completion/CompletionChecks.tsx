/*
 * Draws the results of the completion checks: a card of blockers, a fold-out list of warnings and
 * one line for the overall state. Nothing is checked or sorted here. The caller splits the items
 * by severity and decides when the state is shown, and both lists draw their lines through
 * CheckLines.
 */
import { useState } from 'react';

import type { CompletionCheckItem } from '@/api/charts/rules/completion';
import { Column, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Icon, type IconName } from '@/components/basics/Icon';
import { IconText } from '@/components/basics/IconText';
import { Spinner } from '@/components/basics/Spinner';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useColor, type ColorValue } from '@/components/basics/useColor';
import { countOf } from '@/lib/text/countOf';
import { tint } from '@/theme/tint';

/** What is missing before the chart can be completed. */
export function Blockers({ items }: { items: CompletionCheckItem[] }) {
  if (items.length === 0) return null;
  return (
    <Card aria-live="polite" tone="error" gap="md">
      <Text weight="bold" color="error" heading={2}>
        Cannot Complete Yet
      </Text>
      <CheckLines items={items} icon="close-circle" color="error" />
    </Card>
  );
}

/** What the crew may want to add before they complete the chart. */
export function Warnings({ items }: { items: CompletionCheckItem[] }) {
  // Starts folded, so at first only the number of items is seen. The hooks stand before the return
  // for an empty list because React needs them to run in the same order on each render. That also
  // keeps the fold open if the list empties and fills again.
  const [isOpen, setOpen] = useState(false);
  const backgroundColor = tint(useColor('alert'), '1A');
  const borderColor = tint(useColor('alert'), '66');
  if (items.length === 0) return null;
  return (
    <Column gap="md">
      <Touchable
        aria-expanded={isOpen}
        onPress={() => setOpen(!isOpen)}
        style={{ borderRadius: 28, borderWidth: 1, minHeight: 56, backgroundColor, borderColor }}
      >
        <Row gap="sm" padX="md" padY="sm">
          <Text fill size="label" weight="semiBold" color="alert">
            {`AI advisory — non-blocking · ${countOf(items.length, 'item')}`}
          </Text>
          <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} color="alert" />
        </Row>
      </Touchable>
      {isOpen && (
        <Column padX="md" gap="md">
          <CheckLines items={items} icon="warning" color="alert" />
        </Column>
      )}
    </Column>
  );
}

/**
 * Icon and colour come from the caller, since the lines look the same for blockers and warnings
 * otherwise.
 */
interface CheckLinesProps {
  items: CompletionCheckItem[];
  icon: IconName;
  color: ColorValue;
}

/**
 * Returns the bare lines without a container, so the gap between them is set by the card or column
 * around it. The item ids are the keys and must be unique within a list.
 */
function CheckLines({ items, icon, color }: CheckLinesProps) {
  return items.map(({ id, message }) => (
    <IconText key={id} icon={icon} iconColor={color}>
      {message}
    </IconText>
  ));
}

/**
 * CompleteChartSheet gives the last two only when there are no items, the data is current and
 * nothing is left on the phone. This is why "unavailable" can still say that the local checks
 * passed.
 */
export type CheckResult = 'running' | 'unavailable' | 'passed';

/** Says whether the checks are still running, have passed, or couldn't all run. */
export function CheckStatus({ result }: { result: CheckResult }) {
  if (result === 'running') {
    return (
      <Row gap="sm" center aria-live="polite">
        <Spinner />
        <Text shrink color="textSecondary">
          Running AI completeness check…
        </Text>
      </Row>
    );
  }
  // Past this point the result is "passed" or "unavailable". A further result would be drawn as
  // "unavailable" unless it gets its own branch.
  const isPassed = result === 'passed';
  const color = isPassed ? 'success' : 'alert';
  return (
    <Card aria-live="polite" tone={color} gap="md">
      <IconText icon={isPassed ? 'checkmark-circle' : 'warning'} iconColor={color} weight="semiBold">
        {isPassed
          ? 'All checks passed — ready to complete chart'
          : 'AI check unavailable — local checks passed'}
      </IconText>
    </Card>
  );
}
