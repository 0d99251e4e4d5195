import { Row } from '../basics/Box';
import { TextButton } from '../basics/TextButton';

interface UnsentChoicesProps {
  /** The side on which the message stands: the right one for the user's own direct messages. */
  side?: 'left' | 'right';
  onSendAgain: () => void;
  onDiscard: () => void;
}

/** Under a message that failed: what its writer can do with it. */
export function UnsentChoices({ side = 'left', onSendAgain, onDiscard }: UnsentChoicesProps) {
  return (
    <Row
      gap="lg"
      padX="md"
      style={side === 'right' ? { justifyContent: 'flex-end' } : { paddingLeft: BESIDE_PICTURE }}
    >
      <TextButton size="label" label="Send again" onPress={onSendAgain} />
      <TextButton size="label" color="textSecondary" label="Discard" onPress={onDiscard} />
    </Row>
  );
}

/** Where a message's text begins. */
const BESIDE_PICTURE = 62;
