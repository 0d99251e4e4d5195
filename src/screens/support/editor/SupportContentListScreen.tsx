import { activeCounts } from '@/api/support/items';
import { EDITOR_GROUPS, SUPPORT_SECTION_ICONS, SUPPORT_SECTION_LABELS } from '@/api/support/sections';
import { Badge } from '@/components/basics/Badge';
import { Text } from '@/components/basics/Text';
import { RowGroup } from '@/components/lists/RowGroup';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';

import { NamedRow } from '../NamedRow';
import type { SupportRoutes } from '../routes';
import { forEditors } from './access';

type Props = ScreenProps<SupportRoutes, 'SupportContentList'>;

/** The sections of the support hub and the manual, for those who keep them. */
export const SupportContentListScreen = forEditors(SectionList);

function SectionList({ navigation }: Props) {
  const loaded = useLoaded(activeCounts);
  const { data: counts } = loaded;
  return (
    <Screen {...loaded} header={<ScreenHeader title="Support Hub Content" onBack={navigation.goBack} />}>
      {counts ? (
        EDITOR_GROUPS.map(({ label, sections }) => (
          <RowGroup key={label} title={label}>
            {sections.map((section) => {
              const count = counts[section] ?? 0;
              const name = SUPPORT_SECTION_LABELS[section];
              return (
                <NamedRow
                  key={section}
                  name={`${name}, ${count > 0 ? `${count} items` : 'empty'}`}
                  icon={SUPPORT_SECTION_ICONS[section]}
                  title={name}
                  badge={
                    count > 0 ? (
                      <Badge label={String(count)} />
                    ) : (
                      <Text size="note" color="textQuiet">
                        Empty
                      </Text>
                    )
                  }
                  onPress={() => navigation.navigate('SupportContentSection', { section })}
                />
              );
            })}
          </RowGroup>
        ))
      ) : (
        <NotLoaded {...loaded} />
      )}
    </Screen>
  );
}
