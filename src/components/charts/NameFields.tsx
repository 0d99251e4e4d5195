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

/** A patient's names, which the phone mustn't fill in with its owner's. */
export function NameFields({ names, labels, placeholders, onChange }: NameFieldsProps) {
  return (
    <Row gap="sm" align="start">
      {(['firstName', 'lastName'] as const).map((name) => (
        <Column fill key={name}>
          <FormField
            label={labels[name]}
            placeholder={placeholders?.[name]}
            autoCapitalize="words"
            autoComplete="off"
            value={names[name]}
            onChangeText={(typed) => onChange({ [name]: typed })}
          />
        </Column>
      ))}
    </Row>
  );
}
