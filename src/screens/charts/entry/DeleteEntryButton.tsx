import { IconButton } from '@/components/basics/IconButton';
import { showAlert } from '@/services/alert';

interface DeleteEntryButtonProps {
  label: string;
  /** Of the question that comes first. */
  title: string;
  question: string;
  disabled: boolean;
  onDelete: () => void;
}

/** Takes a record out of the chart, once that is confirmed. */
export function DeleteEntryButton({ label, title, question, disabled, onDelete }: DeleteEntryButtonProps) {
  const ask = () =>
    showAlert(title, question, [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Delete', style: 'destructive', onPress: onDelete },
    ]);
  return (
    <IconButton icon="trash-outline" label={label} color="destructive" disabled={disabled} onPress={ask} />
  );
}
