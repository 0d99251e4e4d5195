import { ScrollView } from 'react-native';

import { openIncidents } from '@/api/events/openIncidents';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Spinner } from '@/components/basics/Spinner';
import { Text } from '@/components/basics/Text';
import { Dialog } from '@/components/overlays/Dialog';
import { ErrorBanner } from '@/components/states/ErrorBanner';
import { useLoadedOverScreens } from '@/contexts/data/useLoaded';
import { countOf } from '@/lib/text/countOf';

interface DispatchConsoleOffModalProps {
  eventBubbleId: string;
  onCancel: () => void;
  onConfirm: () => void;
}

const MAX_LISTED = 10;

/** Asks before an event's dispatch board is switched off, and names what is still open on it. */
export function DispatchConsoleOffModal({
  eventBubbleId,
  onCancel,
  onConfirm,
}: DispatchConsoleOffModalProps) {
  const { data: incidents, failed } = useLoadedOverScreens(openIncidents(eventBubbleId));
  return (
    <Dialog title="Turn off Deployment Mode?" onClose={onCancel}>
      <Text color="textSecondary">
        Units and existing incidents stay intact. Re-enabling Deployment Mode picks up where you left off — no
        data is lost.
      </Text>
      {failed && <ErrorBanner message="Couldn't check for open incidents." />}
      {!incidents && !failed && <Spinner label="Looking for open incidents" />}
      {incidents && incidents.length > 0 && (
        <Column border="alert" radius="md" pad="md" gap="sm">
          <Text weight="semiBold" color="alert">
            {`${countOf(incidents.length, 'open incident')} right now`}
          </Text>
          <ScrollView style={{ maxHeight: 140 }}>
            {incidents.slice(0, MAX_LISTED).map(({ id, title }) => (
              <Text key={id} size="label">{`• ${title}`}</Text>
            ))}
          </ScrollView>
        </Column>
      )}
      <Button label="Keep On" onPress={onCancel} />
      <Button kind="destructive" label="Turn Off" onPress={onConfirm} />
    </Dialog>
  );
}
