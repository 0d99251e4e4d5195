import { Column } from '../basics/Box';
import { ChoiceCard, type ChoiceCardProps } from '../fields/ChoiceCard';
import { SearchField } from '../fields/SearchField';
import { LoadedList, type LoadedListProps } from './LoadedList';

type ListProps<Item> = Omit<LoadedListProps<Item>, 'renderItem' | 'isCard' | 'isDense'>;

interface ChoiceListProps<Item> extends ListProps<Item> {
  /** The looks of an item. */
  choiceOf: (item: Item) => Omit<ChoiceCardProps, 'isChosen' | 'isOneOfMany' | 'onPress'>;
  isChosen: (item: Item) => boolean;
  onChoose: (item: Item) => void;
  /** Several items can be chosen at the same time. */
  isOneOfMany?: boolean;
  /** A search field that stays above the list. */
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

/** The search field of a `ChoiceList`, for screens that put something else between the field and the list. */
export function ChoiceSearch({ text, onChangeText, placeholder }: SearchProps) {
  return (
    <Column padX="md" style={{ paddingTop: 12, paddingBottom: 4 }}>
      <SearchField placeholder={placeholder} value={text} onChangeText={onChangeText} />
    </Column>
  );
}
