import { Column } from '@/components/basics/Box';
import { textEditor } from '@/components/editors/pickers';
import { answer, usePicker } from '@/components/editors/usePicker';
import { ChoiceCard } from '@/components/fields/ChoiceCard';
import { Screen } from '@/components/screen/Screen';
import { useAppHeader } from '@/contexts/shell/useAppHeader';
import { useHiddenTabBar } from '@/contexts/shell/useHiddenTabBar';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { EventRoutes } from '../routes';
import { venueTypePicker } from './pickers';
import { VENUE_TYPES } from './venueTypes';

const OTHER = 'Other';
const MAX_LENGTH = 100;

export function VenueTypePickerScreen({ route, navigation }: ScreenProps<EventRoutes, 'VenueTypePicker'>) {
  const { currentType = '', fieldKey } = route.params;
  useAppHeader({ title: 'Venue Type', back: navigation.goBack, action: null });
  useHiddenTabBar();
  const choose = (type: string) => answer(navigation, venueTypePicker, fieldKey, type);
  const typeOther = usePicker(textEditor, fieldKey, choose);

  function typeInstead() {
    const isListed = VENUE_TYPES.some(({ type }) => type === currentType);
    typeOther({
      title: 'Venue Type',
      initialValue: isListed ? '' : currentType,
      placeholder: 'Enter venue type…',
      multiline: false,
      maxLength: MAX_LENGTH,
    });
  }

  return (
    <Screen>
      <Column gap="sm" role="radiogroup" aria-label="Venue Type">
        {VENUE_TYPES.map(({ type, icon, subtitle }) => (
          <ChoiceCard
            key={type}
            title={type}
            icon={icon}
            hint={subtitle}
            isChosen={type === currentType}
            onPress={() => (type === OTHER ? typeInstead() : choose(type))}
          />
        ))}
      </Column>
    </Screen>
  );
}
