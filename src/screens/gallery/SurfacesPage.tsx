import { useState } from 'react';
import { ScrollView } from 'react-native';

import { Column } from '@/components/basics/Box';
import { GradientSurface } from '@/components/basics/GradientSurface';
import { ListRow } from '@/components/lists/ListRow';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { STICKY_HEADER_FADE_HEIGHT, StickyHeader } from '@/components/screen/StickyHeader';
import { Text } from '@/components/basics/Text';
import { radii, spacing } from '@/theme/tokens';

import { Example, ignore } from './Example';
import { Overlays } from './Overlays';

const LONG_TITLE = 'Incident report of the summer festival at Riverside Arena';

export function SurfacesPage() {
  return (
    <>
      <Example name="ScreenHeader">
        <ScreenHeader title="Edit note" onBack={ignore} rightLabel="Save" onRightPress={ignore} />
        <ScreenHeader
          title="Edit note"
          onBack={ignore}
          rightLabel="Save"
          rightDisabled
          onRightPress={ignore}
        />
        <ScreenHeader
          title="Crew"
          subtitle="12 people"
          rightIcon="add"
          rightLabel="Add"
          onRightPress={ignore}
        />
        <ScreenHeader title={LONG_TITLE} subtitle={LONG_TITLE} onBack={ignore} />
      </Example>
      <Example name="Sheets, pickers, dialog, alert">
        <Overlays />
      </Example>
      <Example name="GradientSurface">
        <GradientSurface style={{ borderRadius: radii.lg, padding: spacing.lg, gap: spacing.xs }}>
          <Text size="heading" weight="bold">
            Riverside Arena
          </Text>
          <Text color="textSecondary">Tonight, 6:30 PM to 11:30 PM</Text>
        </GradientSurface>
      </Example>
      <Example name="StickyHeader">
        <ScrollingUnderHeader />
      </Example>
    </>
  );
}

function ScrollingUnderHeader() {
  const [headerHeight, setHeaderHeight] = useState(0);
  return (
    <Column border radius="md" style={{ height: 360, overflow: 'hidden' }}>
      <StickyHeader onHeightChange={setHeaderHeight}>
        <Text size="headline" weight="bold">
          Messages
        </Text>
      </StickyHeader>
      <ScrollView
        nestedScrollEnabled
        contentContainerStyle={{ paddingTop: headerHeight + STICKY_HEADER_FADE_HEIGHT }}
      >
        {Array.from({ length: 30 }, (_, index) => (
          <ListRow key={index} title={`Message ${index + 1}`} subtitle="Scrolls under the header" />
        ))}
      </ScrollView>
    </Column>
  );
}
