import { StackActions, useNavigation } from '@react-navigation/native';

import type { EventSettings } from '@/api/events/settings';
import { deleteEvent } from '@/api/scheduling/events/eventWrites';
import { Button } from '@/components/basics/Button';
import { Section } from '@/components/basics/SectionTitle';
import { useSending } from '@/components/forms/useSending';
import { ifStillHere } from '@/lib/navigation/ifStillHere';
import { askFirst } from '@/services/ask';

/** Removes an event that has no shifts. */
export function DangerZone({ event }: { event: EventSettings }) {
  const navigation = useNavigation();
  const { isSending, run } = useSending();
  const { bubble_id, event_name } = event;

  const remove = () =>
    run(() => deleteEvent(bubble_id), {
      failureTitle: 'Could not delete event',
      success: () => ['Event deleted'],
      then: ifStillHere(navigation, () => navigation.dispatch(StackActions.popToTop())),
    });

  function ask() {
    const named = event_name ? `"${event_name}"` : '"this event"';
    askFirst(
      'Delete event?',
      `This permanently deletes ${named} and can't be undone. Every shift on the event must be removed first.`,
      { yes: 'Delete', isDestructive: true, then: remove },
    );
  }

  return (
    <Section
      title="Danger zone"
      color="destructive"
      hint="Removes the event entirely and can't be undone. Delete all of its shifts first."
    >
      <Button kind="destructive" icon="trash-outline" label="Delete Event" busy={isSending} onPress={ask} />
    </Section>
  );
}
