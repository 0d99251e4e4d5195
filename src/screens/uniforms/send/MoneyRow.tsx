import { formatPrice } from '@/api/uniforms/amounts';
import { textEditor } from '@/components/editors/pickers';
import { usePicker } from '@/components/editors/usePicker';
import { EditableRow } from '@/components/fields/EditableRow';
import { readDecimal } from '@/lib/text/decimals';

interface MoneyRowProps {
  label: string;
  /** The title of the editor. */
  title: string;
  fieldKey: string;
  cents: number;
  /** Called only if the text can be read as an amount. */
  onChange: (cents: number) => void;
}

/** Shows an amount; a tap opens it in dollars. */
export function MoneyRow({ label, title, fieldKey, cents, onChange }: MoneyRowProps) {
  const edit = usePicker(textEditor, fieldKey, (text) => {
    const dollars = readDecimal(text.trim().replace(/^\$\s*/, ''));
    if (dollars !== null) onChange(Math.round(dollars * 100));
  });
  return (
    <EditableRow
      label={label}
      value={cents > 0 ? formatPrice(cents) : ''}
      placeholder="Tap to enter"
      onPress={() =>
        edit({
          title,
          initialValue: cents > 0 ? (cents / 100).toFixed(2) : '',
          placeholder: '0.00',
          multiline: false,
          keyboardType: 'decimal-pad',
        })
      }
    />
  );
}
