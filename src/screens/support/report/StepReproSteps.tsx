/*
 * Lets the user list what they did before a problem, one numbered field per step. The rows come
 * straight from form.reproSteps, and typing, adding and removing all build a new array and pass it
 * up, so nothing is held here.
 */
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { FormField } from '@/components/fields/FormField';
import { StepPanel } from '@/components/steps/StepPanel';

import type { PanelProps } from './panel';

export function StepReproSteps({ form, onChange }: PanelProps) {
  const steps = form.reproSteps;
  // The form takes the whole list at once. Removing the second of three steps leaves two, and the
  // old third is then numbered 2. Removing the sole step puts an empty one in its place, so a
  // field always remains after a removal.
  const change = (reproSteps: string[]) => onChange({ reproSteps });
  return (
    <StepPanel>
      <Column gap="xs">
        <Text size="headline" weight="bold" heading={2}>
          Steps to reproduce
        </Text>
        <Text color="textSecondary">Walk us through what you did before the issue appeared.</Text>
      </Column>
      <Column gap="sm">
        {steps.map((step, index) => (
          <Row key={index} gap="sm">
            <Text color="textSecondary" style={{ minWidth: 20 }}>{`${index + 1}.`}</Text>
            <Column fill>
              <FormField
                hidesLabel
                label={`Step ${index + 1}`}
                placeholder={`Step ${index + 1}`}
                value={step}
                onChangeText={(text) => change(steps.map((other, at) => (at === index ? text : other)))}
              />
            </Column>
            <IconButton
              icon="close-circle-outline"
              label={`Remove step ${index + 1}`}
              color="textSecondary"
              onPress={() => change(steps.length > 1 ? steps.filter((_, at) => at !== index) : [''])}
            />
          </Row>
        ))}
      </Column>
      <Button kind="secondary" icon="add" label="Add step" onPress={() => change([...steps, ''])} />
    </StepPanel>
  );
}
