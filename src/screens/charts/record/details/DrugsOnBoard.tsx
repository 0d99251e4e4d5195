/*
 * Lists the drugs named on a chart, lets the crew add or remove them, and records who reported
 * them. The names live in the `drug_names` column. The catalog only adds a category and details to
 * a name, so the list works without it. Choosing happens on another screen: `pick` remembers the
 * current names, gets ready for a result and navigates, and the result later comes back through
 * `usePickerResult` and is saved. Removing a drug saves directly from here.
 */
import { useNavigation, useRoute } from '@react-navigation/native';
import { useState } from 'react';

import type { NativeChart } from '@/api/charts/chart';
import { recreationalDrugs, type RecreationalDrug } from '@/api/charts/recreationalDrugs';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { TouchableChoice } from '@/components/basics/TouchableChoice';
import { useColor } from '@/components/basics/useColor';
import { useLoaded } from '@/contexts/data/useLoaded';
import { countOf } from '@/lib/text/countOf';
import { tint } from '@/theme/tint';
import { colors, radii, spacing } from '@/theme/tokens';

import { CategoryBadge, looksOf } from '../pickers/CategoryBadge';
import { DrugDetailSheet } from '../pickers/DrugDetailSheet';
import { pickedDrugs } from '../pickers/pickerResults';
import { usePickerResult } from '../pickers/usePickerResult';
import { useChartColumn } from './useChartColumn';
import { useIsLocked } from './useIsLocked';

/** What the patient has taken, and who says so. */
export function DrugsOnBoard({ chart }: { chart: NativeChart }) {
  const { navigate } = useNavigation();
  // The picker is told the key of this route, which identifies this one screen even if the same
  // route is in the stack more than once.
  const { key: openedBy } = useRoute();
  const isLocked = useIsLocked();
  // While the catalog loads, or if it can't be loaded, this is an empty list. The cards then still
  // show their names, but without a badge and without details to open.
  const catalogue = useLoaded(recreationalDrugs).data ?? [];
  // The drug whose details are open, or null while the sheet is closed. Only a drug found in the
  // catalog gets in here.
  const [opened, setOpened] = useState<RecreationalDrug | null>(null);
  const [names, setNames] = useChartColumn('drug_names', chart.drugNames, 'Could not save the drugs');
  // The drugs that were chosen when the picker opened. A colleague may add one meanwhile.
  const [offered, setOffered] = useState(names);
  // The picked list is saved with `offered` as the `seen` value. Say the picker opened with A, a
  // colleague adds B, and the user returns with A and C. Then `seen` is A alone, though A and B
  // are shown by now. Without the second argument `seen` would default to the list with B, as if
  // the user had known of it when choosing.
  const expectDrugs = usePickerResult(pickedDrugs, (picked) => setNames(picked, offered));

  // The names are copied anew at each opening, because the initial value of a state counts only
  // for the first render. The copy and the wait for a result both come before the navigation, so
  // that they are in place when the picker opens.
  function pick() {
    setOffered(names);
    expectDrugs();
    navigate('DrugPicker', { currentSelections: names, openedBy });
  }

  return (
    <Column gap="sm" style={{ paddingBottom: spacing.sm }}>
      <SelectRow count={names.length} disabled={isLocked} onPress={pick} />
      {names.map((name, index) => {
        // The match is by exact name, including upper and lower case. A name without a match
        // leaves `drug` undefined, and so the card gets no press handler. Since the cards are
        // keyed by position, a name that is stored twice causes no clash of keys.
        const drug = catalogue.find((one) => one.name === name);
        return (
          <DrugCard
            key={index}
            name={name}
            drug={drug}
            onPress={drug && (() => setOpened(drug))}
            onRemove={isLocked ? undefined : () => setNames(names.filter((other) => other !== name))}
          />
        );
      })}
      <ReportedBy stored={chart.drugReportedBy} disabled={isLocked} />
      <DrugDetailSheet drug={opened} onClose={() => setOpened(null)} />
    </Column>
  );
}

interface SelectRowProps {
  count: number;
  disabled: boolean;
  onPress: () => void;
}

/**
 * The count alone decides the look. At 0 the row shows the prompt in a muted color with the plain
 * input border, and from 1 on it shows the count with a red border.
 */
function SelectRow({ count, disabled, onPress }: SelectRowProps) {
  // Both colors are read on each render, even when the red border replaces this one, because hooks
  // may not be called conditionally.
  const line = useColor('inputBorder');
  const backgroundColor = useColor('inputBackground');
  return (
    <Touchable
      disabled={disabled}
      disabledOpacity={0.5}
      onPress={onPress}
      style={{
        minHeight: 56,
        paddingHorizontal: spacing.md,
        borderWidth: 1,
        borderRadius: radii.md,
        borderColor: count > 0 ? colors.hvRed : line,
        backgroundColor,
      }}
    >
      <Row gap="sm">
        <Text fill color={count > 0 ? 'textPrimary' : 'textSecondary'}>
          {count > 0 ? `${countOf(count, 'drug')} selected` : 'Select drugs...'}
        </Text>
        <Icon name="chevron-forward" color="textSecondary" />
      </Row>
    </Touchable>
  );
}

interface DrugCardProps {
  name: string;
  /** Undefined if the catalog doesn't have the drug, or isn't loaded. */
  drug?: RecreationalDrug;
  /**
   * Left out if there are no details to show. The card then ignores taps but isn't faded, so the
   * name reads like the others.
   */
  onPress?: () => void;
  /**
   * Left out on a locked chart, which removes the button altogether. Removal goes by name, so
   * taking A out of A, B, A leaves only B.
   */
  onRemove?: () => void;
}

function DrugCard({ name, drug, onPress, onRemove }: DrugCardProps) {
  // One color serves both the background and the border. A drug without a catalog entry has no
  // category to take it from and gets red.
  const color = drug ? looksOf(drug.category).color : colors.hvRed;
  return (
    <Row radius="md" background={tint(color, '10')} border={tint(color, '30')}>
      <Touchable
        accessibilityHint={drug && 'Shows details'}
        disabled={!onPress}
        disabledOpacity={1}
        onPress={onPress}
        style={{ flex: 1, minHeight: 56, paddingLeft: spacing.md, paddingVertical: spacing.sm }}
      >
        <Row wrap gap="sm">
          <Text shrink weight="semiBold">
            {name}
          </Text>
          {drug && <CategoryBadge category={drug.category} />}
        </Row>
      </Touchable>
      {onRemove && (
        <IconButton icon="close-circle" label={`Remove ${name}`} color="iconSecondary" onPress={onRemove} />
      )}
    </Row>
  );
}

/**
 * These strings are what the column stores and what the stored value is compared with. The label
 * only raises the first letter, so `family/friend` reads "Family/friend". If a string is changed
 * here, charts that hold the old one show no button as chosen.
 */
const REPORTERS = ['patient', 'bystander', 'family/friend'];

/**
 * A stored null equals none of the reporters, so no button is chosen until someone taps one. A tap
 * saves at once, independently of the drug names.
 */
function ReportedBy({ stored, disabled }: { stored: string | null; disabled: boolean }) {
  const [reporter, setReporter] = useChartColumn(
    'drug_reported_by',
    stored,
    'Could not save who reported it',
  );
  return (
    <Column gap="sm">
      <Text size="caption" weight="semiBold" color="textSecondary" capitals>
        Reported by
      </Text>
      <Row role="radiogroup" aria-label="Reported by" wrap gap="sm">
        {REPORTERS.map((one) => (
          <ReporterButton
            key={one}
            label={one.charAt(0).toUpperCase() + one.slice(1)}
            isChosen={one === reporter}
            disabled={disabled}
            onPress={() => setReporter(one)}
          />
        ))}
      </Row>
    </Column>
  );
}

interface ReporterButtonProps {
  label: string;
  isChosen: boolean;
  disabled: boolean;
  onPress: () => void;
}

/**
 * Holds no state of its own. `isChosen` comes from a comparison with the one stored reporter, and
 * as the reporters differ from each other, at most one button is filled.
 */
function ReporterButton({ label, isChosen, disabled, onPress }: ReporterButtonProps) {
  return (
    <TouchableChoice
      isChosen={isChosen}
      look="filled"
      disabled={disabled}
      onPress={onPress}
      style={{ flexGrow: 1, paddingHorizontal: spacing.sm, borderRadius: radii.sm }}
    >
      <Text size="label" weight="semiBold" align="center" color={isChosen ? colors.white : 'textPrimary'}>
        {label}
      </Text>
    </TouchableChoice>
  );
}
