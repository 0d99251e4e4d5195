import { Button } from '@/components/basics/Button';
import type { Form } from '@/components/forms/useForm';

/** At the foot of a form. */
export function SaveButton({ form }: { form: Pick<Form<object>, 'isSaving' | 'save'> }) {
  return (
    <Button
      label={form.isSaving ? 'Saving…' : 'Save'}
      disabled={form.isSaving}
      onPress={() => void form.save()}
    />
  );
}
