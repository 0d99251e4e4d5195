import { useNavigation } from '@react-navigation/native';

import { openSurveys, type AARParticipation } from '@/api/support/surveys';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { formatDayLocally } from '@/lib/time/days';

import { Section } from '../basics/SectionTitle';
import { ListRow } from '../lists/ListRow';
import { RowGroup } from '../lists/RowGroup';

/** The surveys that wait for the user after an event. */
export function EventFeedbackCard() {
  const { navigate } = useNavigation();
  const userId = useAuth().user?.chatUserId;
  const { data: surveys = [] } = useLoaded(userId ? openSurveys(userId) : null);
  if (surveys.length === 0) return null;
  const open = ({ id, campaign_id, campaign }: AARParticipation) =>
    navigate('AARSurvey', { campaignId: campaign_id, participantId: id, eventName: campaign.event_name });
  return (
    <Section icon="clipboard-outline" title="Event Feedback">
      <RowGroup>
        {surveys.map((survey) => (
          <ListRow
            key={survey.id}
            title={survey.campaign.event_name}
            subtitle={dueBy(survey.campaign.deadline)}
            onPress={() => open(survey)}
          />
        ))}
      </RowGroup>
    </Section>
  );
}

export function dueBy(deadline: string | null): string | undefined {
  return deadline ? `Due by ${formatDayLocally(deadline, 'Jan 5, 2026')}` : undefined;
}
