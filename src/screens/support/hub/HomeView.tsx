import { useNavigation } from '@react-navigation/native';

import type { SupportContent } from '@/api/support/items';
import {
  HUB_GROUPS,
  SUPPORT_SECTION_ICONS,
  SUPPORT_SECTION_LABELS,
  type SupportSection,
} from '@/api/support/sections';
import { Badge } from '@/components/basics/Badge';
import { Column } from '@/components/basics/Box';
import { Section } from '@/components/basics/SectionTitle';
import { RowGroup } from '@/components/lists/RowGroup';
import { NotLoaded } from '@/components/states/NotLoaded';
import type { Loaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { colors } from '@/theme/tokens';

import { mayEditContent } from '../editor/access';
import { NamedRow } from '../NamedRow';
import type { SupportRoutes } from '../routes';

interface HomeViewProps {
  content: Loaded<SupportContent>;
  reporter: SupportRoutes['SupportHub'];
  onOpen: (section: SupportSection) => void;
}

export function HomeView({ content, reporter, onOpen }: HomeViewProps) {
  const { navigate } = useNavigation();
  const { userProfile } = useAuth();
  const mayEdit = userProfile !== null && mayEditContent(userProfile, userProfile.levelNumber);
  return (
    <Column gap="lg">
      <RowGroup>
        <NamedRow
          name="Open the User Manual"
          icon="book"
          iconColor="accent"
          title="User Manual"
          subtitle="How-to articles, organized for your role"
          onPress={() => navigate('UserManual')}
        />
      </RowGroup>
      <Sections content={content} onOpen={onOpen} />
      <RowGroup>
        <NamedRow
          name="Report a bug or give feedback"
          icon="chatbox-ellipses-outline"
          title="Report a Bug or Give Feedback"
          subtitle="Help us improve Sentrova"
          onPress={() => navigate('Report', reporter)}
        />
      </RowGroup>
      {mayEdit && (
        <Section
          title="SUPPORT HUB SETTINGS"
          hint="Only users with Support Hub editor access can see this section. Regular field crew don't see these options."
        >
          <RowGroup>
            <NamedRow
              name="Edit Support Hub content"
              icon="shield-checkmark-outline"
              iconColor={colors.hvRed}
              title="Edit Content"
              subtitle="Manage contacts, policies & reference"
              onPress={() => navigate('SupportContentList')}
            />
          </RowGroup>
        </Section>
      )}
    </Column>
  );
}

function Sections({ content, onOpen }: Pick<HomeViewProps, 'content' | 'onOpen'>) {
  const { data } = content;
  if (!data) return <NotLoaded {...content} failedTitle="Could not load support content." />;
  return HUB_GROUPS.map(({ label, sections }) => (
    <RowGroup key={label} title={label}>
      {sections.map((section) => (
        <NamedRow
          key={section}
          name={SUPPORT_SECTION_LABELS[section]}
          icon={SUPPORT_SECTION_ICONS[section]}
          title={SUPPORT_SECTION_LABELS[section]}
          badge={data[section].length > 0 ? <Badge label={String(data[section].length)} /> : undefined}
          onPress={() => onOpen(section)}
        />
      ))}
    </RowGroup>
  ));
}
