import { Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { useChart } from '@/contexts/charts/ChartProvider';
import { useAuth } from '@/contexts/session/AuthProvider';

import { askToDiscard } from './askToDiscard';
import { useKeptDrafts } from './useKeptDrafts';
import { useMomentOf } from './useMomentOf';

interface KeptEntriesProps<Draft> {
  /** The start of the drafts' keys. */
  draftsOf: string;
  /** What was entered, such as "vitals". */
  name: string;
  /** When the care was given that the draft describes. */
  timeOf: (draft: Draft) => string;
  /** Opens the form, which takes up the draft. `what` is the rest of the draft's key. */
  onContinue: (what: string) => void;
}

/** What somebody has begun to enter for a patient and never saved, for example because the app ended. */
export function KeptEntries<Draft>({ draftsOf, name, timeOf, onContinue }: KeptEntriesProps<Draft>) {
  const { isCompleted } = useChart();
  const { user } = useAuth();
  const momentOf = useMomentOf();
  const { kept, discard } = useKeptDrafts<Draft>(draftsOf);

  if (!user) return null;
  return [...kept].map(([key, draft]) => (
    <Row key={key} role="status" gap="sm" padX="md" padY="sm" background="surface" border="alert" radius="md">
      <Icon name="alert-circle-outline" size={24} color="alert" />
      <Text fill>
        {`Not saved yet: ${name} from ${momentOf(timeOf(draft))}.`}
        {isCompleted && ' Re-open the chart to add it.'}
      </Text>
      {isCompleted ? (
        <TextButton label="Discard" color="destructive" onPress={() => askToDiscard(() => discard(key))} />
      ) : (
        <TextButton label="Continue" onPress={() => onContinue(key.slice(draftsOf.length))} />
      )}
    </Row>
  ));
}
