import type { BillOfLading, CargoItem } from '@/api/loads';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { TextRoom } from '@/components/basics/TextRoom';
import { formatInTz } from '@/lib/time/zoneTime';

import { Fact } from '../facts';
import { PaperButton } from './PaperButton';
import { SignButton } from './SignButton';

export function BolCard({ bol }: { bol: BillOfLading }) {
  return (
    <Card gap="md">
      <Row wrap gap="sm" align="start">
        <TextRoom gap={2}>
          <Text size="heading" weight="bold" heading={2}>
            {bol.tripCode || 'BOL'}
          </Text>
          {bol.eventName && <Text color="textSecondary">{bol.eventName}</Text>}
        </TextRoom>
        <Row wrap gap="xs">
          {bol.direction === 'outbound' ? (
            <Badge isFilled capitals tone="primary" label="Outbound" />
          ) : (
            <Badge capitals label="Return" />
          )}
          <Badge isFilled capitals tone={STATUS_TONES[bol.status]} label={bol.status} />
        </Row>
      </Row>
      <Text weight="semiBold">{`BOL #${bol.bolNumber}`}</Text>
      <Fact label="Vehicle" value={bol.vehicleName} />
      <Row wrap gap="sm">
        <Place label="From" text={bol.originText} />
        <Icon name="arrow-forward" color="iconSecondary" />
        <Place label="To" text={bol.destinationText} />
      </Row>
      <CargoList items={bol.items} />
      {bol.signedAt && <Text color="success">{`Signed ${formatSignedAt(bol.signedAt)}`}</Text>}
      <Column gap="sm">
        <SignButton bol={bol} />
        <PaperButton path={bol.pdfStoragePath} />
      </Column>
    </Card>
  );
}

const STATUS_TONES: Partial<Record<string, 'warning' | 'success'>> = { ready: 'warning', signed: 'success' };

function Place({ label, text }: { label: string; text: string }) {
  return (
    <TextRoom least={100} gap={2} style={{ alignSelf: 'flex-start' }}>
      <Text capitals size="caption" weight="semiBold" color="textSecondary">
        {label}
      </Text>
      <Text>{text || '—'}</Text>
    </TextRoom>
  );
}

function CargoList({ items }: { items: CargoItem[] }) {
  if (items.length === 0) return <Text color="textSecondary">No cargo items listed.</Text>;
  return (
    <Column gap="xs">
      {items.map(({ id, quantity, description, is_hazmat: isDangerous, hazmat_note: note }) => (
        <Text key={id} color={isDangerous ? 'alert' : 'textPrimary'}>
          {isDangerous && '⚠ '}
          <Text weight="bold" color={isDangerous ? 'alert' : 'textPrimary'}>{`(${quantity})`}</Text>
          {` ${description}`}
          {note && <Text color="alert" style={{ fontStyle: 'italic' }}>{` — ${note}`}</Text>}
        </Text>
      ))}
    </Column>
  );
}

/** Jun 5, 2026, 02:30 PM */
function formatSignedAt(time: string): string {
  const date = new Date(time);
  if (Number.isNaN(date.getTime())) return time;
  return formatInTz(date, undefined, {
    month: 'short',
    day: 'numeric',
    year: 'numeric',
    hour: '2-digit',
    minute: '2-digit',
  });
}
