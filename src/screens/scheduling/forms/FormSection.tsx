import { Section, type SectionProps } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';

interface FormSectionProps extends SectionProps {
  isRequired?: boolean;
}

/** A part of a form, with an asterisk if it is required. */
export function FormSection({ isRequired, ...section }: FormSectionProps) {
  const asterisk = (
    <Text size="label" weight="semiBold" color="destructive">
      {'\u00a0*'}
    </Text>
  );
  return <Section mark={isRequired && asterisk} {...section} />;
}
