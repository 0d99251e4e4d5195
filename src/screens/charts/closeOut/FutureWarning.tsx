import { Remark } from '@/components/states/Remark';
import { spacing } from '@/theme/tokens';

export function FutureWarning({ text }: { text: string }) {
  return (
    <Remark
      isStrong
      aria-live="polite"
      icon="alert-circle"
      color="error"
      style={{ marginBottom: spacing.lg }}
    >
      {text}
    </Remark>
  );
}
