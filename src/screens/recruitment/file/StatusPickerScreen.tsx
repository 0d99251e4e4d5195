import { useState } from 'react';

import { CANDIDATE_STATUSES, rejectCandidate, updateCandidateStatus } from '@/api/recruitment/candidates';
import { Disc } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Spinner } from '@/components/basics/Spinner';
import { Touchable } from '@/components/basics/Touchable';
import { useSending } from '@/components/forms/useSending';
import { RowContent } from '@/components/lists/ListRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { ifStillHere } from '@/lib/navigation/ifStillHere';
import type { ScreenProps } from '@/lib/navigation/routes';
import { askFirst } from '@/services/ask';

import { getStatusColors } from '../looks';
import type { RecruitmentRoutes } from '../routes';

/** Sets the candidate's status in the pipeline. */
export function StatusPickerScreen({
  route,
  navigation,
}: ScreenProps<RecruitmentRoutes, 'RecruitmentStatusPicker'>) {
  const { candidateId, currentStatus, hasAccount } = route.params;
  const { isSending, run } = useSending();
  const [chosen, setChosen] = useState('');

  function save(status: string) {
    setChosen(status);
    // A rejection must also cancel a booked interview and tell the candidate so.
    const move = () =>
      status === 'Rejected'
        ? rejectCandidate(candidateId, false)
        : updateCandidateStatus(candidateId, status);
    void run(move, {
      failureMessage: 'Could not update status.',
      then: ifStillHere(navigation, navigation.goBack),
    });
  }
  function choose(status: string) {
    if (status === currentStatus) return navigation.goBack();
    if (status !== 'Onboarded' || hasAccount) return save(status);
    askFirst(
      'No staff account yet',
      'Setting the status to Onboarded does NOT create a Sentrova account — use the Onboard flow instead. Set the status anyway?',
      { yes: 'Set anyway', isDestructive: true, then: () => save(status) },
    );
  }
  return (
    <Screen header={<ScreenHeader title="Set Status" onBack={navigation.goBack} />}>
      <RowGroup>
        {CANDIDATE_STATUSES.map((status) => (
          <Touchable
            key={status}
            accessibilityRole="radio"
            aria-checked={status === currentStatus}
            disabled={isSending}
            onPress={() => choose(status)}
          >
            <RowContent
              title={status}
              left={<Disc size={12} background={getStatusColors(status).text} />}
              right={
                isSending && status === chosen ? (
                  <Spinner />
                ) : (
                  status === currentStatus && <Icon name="checkmark" color="primary" />
                )
              }
            />
          </Touchable>
        ))}
      </RowGroup>
    </Screen>
  );
}
