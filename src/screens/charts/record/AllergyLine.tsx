/*
 * Turns the chart's allergy field into one line that looks different for each kind of answer: a
 * red line for allergies, an amber one that leads to the form if nobody has asked, and a plain one
 * for "none" or "unknown". AllergyLine picks the case, and the variants share Line for their
 * layout. Without a chart, it holds the space while loading and shows nothing afterwards.
 */
import { useNavigation } from '@react-navigation/native';
import { useWindowDimensions } from 'react-native';

import { readAllergies } from '@/api/charts/rules/allergies';
import { Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useStatusInk, type ColorValue } from '@/components/basics/useColor';
import { useChart } from '@/contexts/charts/ChartProvider';
import { showAlert } from '@/services/alert';
import { tint } from '@/theme/tint';
import { colors } from '@/theme/tokens';

const ALLERGY_WORDS = { none: 'No known allergies', unknown: 'Allergies unknown' };
const AMBER = '#f59e0b';
const ALLERGIC = '#B3000F';

/** The patient's allergies, which crews must read before they give anything. */
export function AllergyLine() {
  const { chart, isLoading } = useChart();
  if (!chart) return isLoading && <UnknownYet />;
  const { answer, list } = readAllergies(chart.allergies);
  // A "yes" without a list still gets the red line, which then reads "Allergies: yes, not
  // specified".
  if (answer === 'yes') return <Allergies list={list || 'yes, not specified'} />;
  // Has to come before the lookup in ALLERGY_WORDS, which has words for "none" and "unknown" but
  // not for null.
  if (answer === null) return <NobodyAsked />;
  return (
    <Line ground="surface">
      <Text size="label" weight="medium" color="textSecondary" maxFontSizeMultiplier={1.5}>
        {ALLERGY_WORDS[answer]}
      </Text>
    </Line>
  );
}

/** Keeps the line's room while the chart loads, so that nothing below it moves while somebody reads. */
const UnknownYet = () => (
  <Line ground="surface">
    <Text size="label" maxFontSizeMultiplier={1.5}>
      {' '}
    </Text>
  </Line>
);

/** Nobody has asked about allergies yet. That must not look like "No known allergies". */
function NobodyAsked() {
  const { navigate } = useNavigation();
  // On a completed chart the warning stays at full opacity, but it can't be tapped and loses its
  // chevron, as there is nothing to add any more.
  const { chart, isCompleted } = useChart();
  const ink = useStatusInk(AMBER);
  return (
    <Touchable
      disabled={isCompleted}
      disabledOpacity={1}
      accessibilityLabel="Allergies not documented. Add them"
      onPress={() => chart && navigate('EditDemographics', { chartId: chart.id })}
      style={{ minHeight: 44, justifyContent: 'center', backgroundColor: tint(AMBER, '26') }}
    >
      <Line ground="#00000000">
        <Icon name="warning" size={20} color={ink} />
        <Text fill weight="semiBold" color={ink} maxFontSizeMultiplier={1.5}>
          Allergies not documented
        </Text>
        {!isCompleted && <Icon name="chevron-forward" size={20} color={ink} />}
      </Line>
    </Touchable>
  );
}

/** A long list must not push the chart off a small screen: it shows its beginning, and all of it on a tap. */
function Allergies({ list }: { list: string }) {
  // Counts the characters of the list without the "Allergies: " before it. 30 characters still
  // show in full without a tap; 31 get the line limit, the chevron and the alert.
  const isLong = list.length > FITS_EVERYWHERE;
  // A window 667 high gets 2 lines, one 844 high gets 4. The height is read on each render, so
  // turning the device can change the limit.
  const lines = useWindowDimensions().height < 700 ? 2 : 4;
  const line = (
    <Line ground={ALLERGIC}>
      <Icon name="warning" size={22} color={colors.white} />
      <Text
        fill
        size="action"
        weight="bold"
        color={colors.white}
        numberOfLines={isLong ? lines : undefined}
        maxFontSizeMultiplier={1.5}
      >
        {`Allergies: ${list}`}
      </Text>
      {isLong && <Icon name="chevron-down" size={22} color={colors.white} />}
    </Line>
  );
  if (!isLong) return line;
  return (
    <Touchable accessibilityLabel={`Allergies: ${list}`} onPress={() => showAlert('Allergies', list)}>
      {line}
    </Touchable>
  );
}

/**
 * Can stand below its use, because Allergies reads it when it renders, after the whole module has
 * run.
 */
const FITS_EVERYWHERE = 30;

const Line = ({ ground, children }: { ground: ColorValue; children: React.ReactNode }) => (
  <Row accessible gap="sm" padX="md" padY={6} background={ground}>
    {children}
  </Row>
);
