import { Column } from '../basics/Box';
import { ChoiceCard, type ChoiceCardProps } from '../fields/ChoiceCard';
import { SearchField } from '../fields/SearchField';
import { LoadedList, type LoadedListProps } from './LoadedList';

type ListProps<Item> = Omit<LoadedListProps<Item>, 'renderItem' | 'isCard' | 'isDense'>;

interface ChoiceListProps<Item> extends ListProps<Item> {
  /** How an item shows. */
  choiceOf: (item: Item) => Omit<ChoiceCardProps, 'isChosen' | 'isOneOfMany' | 'onPress'>;
  isChosen: (item: Item) => boolean;
  onChoose: (item: Item) => void;
  /** Others can be chosen beside it. */
  isOneOfMany?: boolean;
  /** Above the list, and stays there. */
  search?: SearchProps;
}

interface SearchProps {
  text: string;
  onChangeText: (text: string) => void;
  placeholder: string;
}

/** Fills a screen with the things to choose from: people, units, complaints, whatever has a name. */
export function ChoiceList<Item>({
  choiceOf,
  isChosen,
  onChoose,
  isOneOfMany,
  search,
  ...list
}: ChoiceListProps<Item>) {
  return (
    <Column fill>
      {search && <ChoiceSearch {...search} />}
      <LoadedList
        {...list}
        isDense
        hasStickyHeadings={Boolean(list.headingOf)}
        renderItem={(item) => (
          <ChoiceCard
            {...choiceOf(item)}
            isOneOfMany={isOneOfMany}
            isChosen={isChosen(item)}
            onPress={() => onChoose(item)}
          />
        )}
      />
    </Column>
  );
}

/** Above the list, for one that has something else between the two. */
export function ChoiceSearch({ text, onChangeText, placeholder }: SearchProps) {
  return (
    <Column padX="md" style={{ paddingTop: 12, paddingBottom: 4 }}>
      <SearchField placeholder={placeholder} value={text} onChangeText={onChangeText} />
    </Column>
  );
}
