import { Section, type SectionProps } from '@/components/basics/SectionTitle';

interface FormSectionProps extends SectionProps {
  isRequired?: boolean;
}

/** A part of a form, which says when it can't stay empty. */
export function FormSection({ title, isRequired, ...section }: FormSectionProps) {
  return <Section title={isRequired ? `${title} *` : title} {...section} />;
}
