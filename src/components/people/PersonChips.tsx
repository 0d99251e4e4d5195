import type { ChatUserSummary } from '@/api/chat/types';
import type { AccountId } from '@/lib/ids';

import { Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';

interface PersonChipsProps {
  people: readonly ChatUserSummary[];
  /** Without it they only show. */
  onRemove?: (id: AccountId) => void;
}

/** The people chosen so far. */
export function PersonChips({ people, onRemove }: PersonChipsProps) {
  if (people.length === 0) return null;
  return (
    <Row wrap gap="sm">
      {people.map(({ id, displayName }) =>
        onRemove ? (
          <Touchable key={id} accessibilityLabel={`Remove ${displayName}`} onPress={() => onRemove(id)}>
            <ChipBody name={displayName} isRemovable />
          </Touchable>
        ) : (
          <ChipBody key={id} name={displayName} />
        ),
      )}
    </Row>
  );
}

function ChipBody({ name, isRemovable = false }: { name: string; isRemovable?: boolean }) {
  return (
    <Row gap="xs" padX={12} background="card" border style={{ minHeight: 38, borderRadius: 99 }}>
      <Text shrink size="label" weight="medium">
        {name}
      </Text>
      {isRemovable && <Icon name="close-circle" size={18} color="iconSecondary" />}
    </Row>
  );
}
