import { IconButton } from '@/components/basics/IconButton';
import { askFirst } from '@/services/ask';

interface DeleteEntryButtonProps {
  label: string;
  /** The title of the question that the user must confirm. */
  title: string;
  question: string;
  disabled: boolean;
  onDelete: () => void;
}

/** Takes a record out of the chart, once that is confirmed. */
export function DeleteEntryButton({ label, title, question, disabled, onDelete }: DeleteEntryButtonProps) {
  const ask = () => askFirst(title, question, { yes: 'Delete', isDestructive: true, then: onDelete });
  return (
    <IconButton icon="trash-outline" label={label} color="destructive" disabled={disabled} onPress={ask} />
  );
}
