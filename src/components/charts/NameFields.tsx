import { Column, Row } from '../basics/Box';
import { FormField } from '../fields/FormField';

interface Names {
  firstName: string;
  lastName: string;
}

interface NameFieldsProps {
  names: Names;
  labels: Names;
  placeholders?: Names;
  onChange: (changes: Partial<Names>) => void;
}

/** A patient's first and last name. */
export function NameFields({ names, labels, placeholders, onChange }: NameFieldsProps) {
  return (
    <Row gap="sm" align="start">
      {(['firstName', 'lastName'] as const).map((name) => (
        <Column fill key={name}>
          <FormField
            label={labels[name]}
            placeholder={placeholders?.[name]}
            autoCapitalize="words"
            autoCorrect={false}
            value={names[name]}
            onChangeText={(typed) => onChange({ [name]: typed })}
          />
        </Column>
      ))}
    </Row>
  );
}
