import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { useColor } from '@/components/basics/useColor';
import { tint } from '@/theme/tint';

interface MissingStoresProps {
  supabaseError: boolean;
  sv3Error: boolean;
  isBusy: boolean;
  retry: () => void;
}

/** Says which charts the results can't tell about. */
export function MissingStores({ supabaseError, sv3Error, isBusy, retry }: MissingStoresProps) {
  const alert = useColor('alert');
  return (
    <Column
      role="alert"
      gap="md"
      pad="md"
      radius="md"
      background={tint(alert, '1A')}
      border={tint(alert, '66')}
    >
      {sv3Error && <Missing text="Legacy archive temporarily unavailable — showing current records only." />}
      {supabaseError && (
        <Missing text="Unable to search current records. Legacy results may still appear below." />
      )}
      <Button kind="secondary" icon="refresh" label="Try again" busy={isBusy} onPress={retry} />
    </Column>
  );
}

const Missing = ({ text }: { text: string }) => (
  <Row gap="sm" align="start">
    <Icon name="warning" color="alert" />
    <Text fill size="label">
      {text}
    </Text>
  </Row>
);
