/*
 * Lists the care team by name and lets a clinical lead add a member. Adding goes by way of the
 * ProviderPicker screen: the card announces that it expects a result, opens the picker, and add
 * then saves the chosen provider and refreshes the chart. The refreshed chart brings a longer
 * patientCareTeam, from which Members loads the names again.
 */
import { useNavigation, useRoute } from '@react-navigation/native';
import { useState } from 'react';

import { addToCareTeam, careTeam, type CareTeamMember } from '@/api/charts/careTeam';
import type { NativeChart } from '@/api/charts/chart';
import type { CareProvider } from '@/api/charts/eventProviders';
import { isClinicalLead } from '@/api/charts/rules/clinicalLead';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { IconDisc } from '@/components/basics/IconDisc';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useSending } from '@/components/forms/useSending';
import { useChart } from '@/contexts/charts/ChartProvider';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { offerAgain } from '@/services/ask';
import { colors, radii, spacing } from '@/theme/tokens';

import { pickedProvider } from '../pickers/pickerResults';
import { usePickerResult } from '../pickers/usePickerResult';
import { RecordCard } from './RecordCard';

/** Who cares for the patient. The team grows also on a completed chart. */
export function CareTeamCard({ chart }: { chart: NativeChart }) {
  const { userProfile } = useAuth();
  const { refresh } = useChart();
  const { navigate } = useNavigation();
  // The key of this very screen in the navigation state. It goes to the picker, so that the opener
  // can be told from another open chart.
  const { key: openedBy } = useRoute();
  const { isSending, run } = useSending();

  const add = (provider: CareProvider) =>
    run(
      async () => {
        // The refresh has to wait for the save, or it could still read the team without the new
        // member.
        await addToCareTeam(chart.id, provider.bubbleUserId);
        await refresh();
      },
      {
        failureTitle: 'Could not add member',
        // Trying again calls add with the same provider, so the user needn't go through the picker
        // a second time.
        tell: (title, message) => offerAgain(title, message, () => void add(provider)),
      },
    );
  const expectProvider = usePickerResult(pickedProvider, add);

  function pick() {
    // Comes before navigating, so that the card already expects a provider when the picker opens.
    expectProvider();
    navigate('ProviderPicker', { eventId: chart.referenceEvent, openedBy });
  }

  return (
    <RecordCard title="Care Team">
      <Column gap="sm">
        <Members chart={chart} />
        {isClinicalLead(userProfile) && <AddButton isBusy={isSending} onPress={pick} />}
      </Column>
    </RecordCard>
  );
}

function Members({ chart: { id, patientCareTeam } }: { chart: NativeChart }) {
  // An empty team has no names to look up, so nothing is requested and the text below says so.
  const { data, failed } = useLoaded(patientCareTeam.length > 0 ? careTeam(patientCareTeam) : null);
  // While a new member's name is being looked up, the others stay.
  const [last, setLast] = useState<{ chartId: string; members: CareTeamMember[] } | null>(null);
  // Setting state while rendering makes React render again at once. The comparison ends this: on
  // the next pass data and last.members are the same array.
  if (data && data !== last?.members) setLast({ chartId: id, members: data });
  // When a team of two grows to three, data is undefined for the new list, and the two known names
  // stay until all three are loaded. The chart id keeps the names of one patient from showing on
  // another's chart, and an emptied team doesn't show its former members.
  const members = data ?? (last?.chartId === id && patientCareTeam.length > 0 ? last.members : undefined);

  // The index will do as a key because Member holds no state of its own that could end up in the
  // wrong row.
  if (members) return members.map((member, index) => <Member key={index} member={member} />);
  return (
    <Text color="textSecondary" style={{ fontStyle: 'italic' }}>
      {patientCareTeam.length === 0
        ? 'No care team members'
        : failed
          ? 'The names could not be loaded.'
          : 'Loading...'}
    </Text>
  );
}

/**
 * The row is one accessible element, so a screen reader reads name and role together. Without a
 * role only the name is shown.
 */
const Member = ({ member: { fullName, role } }: { member: CareTeamMember }) => (
  <Row accessible gap={12} style={{ minHeight: 44 }}>
    <IconDisc icon="person" color={colors.hvBlue} size={32} />
    <Text fill weight="medium">
      {fullName}
    </Text>
    {role && (
      <Text size="caption" color="textSecondary">
        {role}
      </Text>
    )}
  </Row>
);

/**
 * Disabled while a member is being added, so a second tap can't open the picker again before the
 * first addition is through.
 */
function AddButton({ isBusy, onPress }: { isBusy: boolean; onPress: () => void }) {
  return (
    <Touchable
      aria-busy={isBusy}
      disabled={isBusy}
      onPress={onPress}
      style={{
        minHeight: 56,
        paddingHorizontal: spacing.md,
        borderWidth: 1,
        borderStyle: 'dashed',
        borderRadius: radii.md,
        borderColor: colors.hvBlue,
      }}
    >
      <Row gap="sm" justify="center">
        <Icon name="person-add-outline" color={colors.hvBlue} />
        <Text shrink weight="semiBold" color={colors.hvBlue}>
          Add Care Team Member
        </Text>
      </Row>
    </Touchable>
  );
}
