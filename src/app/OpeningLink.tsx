import { FullCover } from '../components/overlays/FullCover';
import { Screen } from '../components/screen/Screen';
import { LoadingState } from '../components/states/LoadingState';
import { TextButton } from '../components/basics/TextButton';
import { useStore } from '../lib/state/store';
import { openingLink } from './resetLinks';

/** Covers the app while a password reset link is being opened, so that nobody signs in or works on meanwhile. */
export function OpeningLink() {
  const { isOpening, cancel } = useStore(openingLink);
  if (!isOpening) return null;
  return (
    <FullCover>
      <Screen>
        <LoadingState label="Opening your reset link" />
        {cancel && <TextButton label="Cancel" style={{ alignItems: 'center' }} onPress={cancel} />}
      </Screen>
    </FullCover>
  );
}
