/*
 * Shows what is known of one drug in a draggable sheet with two stops. The drug goes in as the
 * sheet's source, and the details are drawn from the one that the sheet hands back. They run from
 * names and description through the tinted boxes to use and duration, and a part without text
 * leaves no gap or title behind.
 */
import type { RecreationalDrug } from '@/api/charts/recreationalDrugs';
import { Column, Row } from '@/components/basics/Box';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import type { ColorValue } from '@/components/basics/useColor';
import { DraggableSheet } from '@/components/overlays/DraggableSheet';
import { tint } from '@/theme/tint';
import { colors } from '@/theme/tokens';

import { CategoryBadge } from './CategoryBadge';

interface DrugDetailSheetProps {
  /**
   * Null while there is no drug to show.
   */
  drug: RecreationalDrug | null;
  /** Called when the sheet has gone. */
  onClose: () => void;
}

/** What the crew should know of a drug. */
export function DrugDetailSheet({ drug, onClose }: DrugDetailSheetProps) {
  // The details use `shown` and not `drug`, because `drug` may be null and `DrugDetails` reads its
  // fields without asking.
  return (
    <DraggableSheet source={drug} keyOf={({ id }) => id} stops={['60%', '92%']} onClose={onClose}>
      {(shown) => <DrugDetails drug={shown} />}
    </DraggableSheet>
  );
}

function DrugDetails({ drug }: { drug: RecreationalDrug }) {
  return (
    <>
      <Row wrap gap="sm" justify="between">
        <Text shrink size="headline" weight="bold" heading={1}>
          {drug.name}
        </Text>
        <CategoryBadge category={drug.category} />
      </Row>
      <Plain title="Street Names" text={drug.streetNames.join(', ')} />
      <Plain title="What Is It" text={drug.description} />
      <Boxed title="Signs to Watch" text={drug.signsToWatch} color={colors.alert} />
      <Boxed title="Suggested Treatments" text={drug.suggestedTreatments} color={colors.success} />
      <Boxed title="Critical Interactions" text={drug.criticalInteractions} color={colors.destructive} />
      <Plain title="Why People Use It" text={drug.intendedUse} />
      <Plain title="Onset & Duration" text={drug.onsetDuration} />
    </>
  );
}

interface PartProps {
  title: string;
  /**
   * Null and the empty string both mean that the part is left out. A drug without street names
   * ends up here too, since joining an empty list gives an empty string.
   */
  text: string | null;
}

function Plain({ title, text }: PartProps) {
  if (!text) return null;
  return (
    <Column gap="xs">
      <Caption text={title} color="textSecondary" />
      <Text>{text}</Text>
    </Column>
  );
}

/** A part that the crew acts on, such as the signs to watch. */
function Boxed({ title, text, color }: PartProps & { color: `#${string}` }) {
  // Must come before the frame is drawn, or a missing text would leave a coloured box with only a
  // title.
  if (!text) return null;
  return (
    <Column gap="xs" pad="md" radius="md" background={tint(color, '10')} border={tint(color, '30')}>
      <Caption text={title} color={color} />
      <Text>{text}</Text>
    </Column>
  );
}

const Caption = ({ text, color }: { text: string; color: ColorValue }) => (
  <SectionTitle title={text} color={color} />
);
