import { Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';

interface MissingStoresProps {
  supabaseError: boolean;
  sv3Error: boolean;
  isBusy: boolean;
  retry: () => void;
}

/** Says whether the current charts or the archive couldn't be searched. */
export function MissingStores({ supabaseError, sv3Error, isBusy, retry }: MissingStoresProps) {
  return (
    <Card role="alert" tone="alert" gap="md">
      {sv3Error && <Missing text="Legacy archive temporarily unavailable — showing current records only." />}
      {supabaseError && (
        <Missing text="Unable to search current records. Legacy results may still appear below." />
      )}
      <Button kind="secondary" icon="refresh" label="Try again" busy={isBusy} onPress={retry} />
    </Card>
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
