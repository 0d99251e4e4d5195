import { Screen } from '@/components/screen/Screen';
import { LoadingState } from '@/components/states/LoadingState';

/** Over whatever could sign somebody in, as the link brings a session that would take the place of theirs. */
export function OpeningLinkScreen() {
  return (
    <Screen>
      <LoadingState label="Opening your reset link" />
    </Screen>
  );
}
