import { useState } from 'react';

import type { MyShiftRequest } from '@/api/marketplace/requests';
import type { TradeBoardShift } from '@/api/marketplace/trades';
import { Button } from '@/components/basics/Button';
import { Columns } from '@/components/screen/Columns';
import { OfferTradeModal } from '@/components/marketplace/OfferTradeModal';
import { PendingRequestCard } from '@/components/marketplace/PendingRequestCard';
import { RequestShiftModal } from '@/components/marketplace/RequestShiftModal';
import { TradeShiftCard } from '@/components/marketplace/TradeShiftCard';
import {
  SchedulingSearchBar,
  type SchedulingSearchFilters,
} from '@/components/scheduling/SchedulingSearchBar';
import { ShiftCard } from '@/components/shifts/cards/ShiftCard';
import { ShiftRoleChip } from '@/components/shifts/cards/ShiftRoleChip';
import { ShiftRowCard } from '@/components/shifts/cards/ShiftRowCard';
import { ShiftSection } from '@/components/shifts/cards/ShiftSection';
import { Row } from '@/components/basics/Box';

import { Example, ignore } from './Example';

const HOUR_MS = 3_600_000;
const inHours = (hours: number) => new Date(Date.now() + hours * HOUR_MS).toISOString();

const FACTS = {
  shiftType: 'Paramedic',
  eventName: 'Incident training of the summer festival',
  venueName: 'Riverside Arena',
  venueAddress: '12 River Road, Hoboken, NJ 07030',
  startDate: inHours(20),
  endDate: inHours(28),
  timeZone: 'America/New_York',
};
const OPEN = { ...FACTS, isOpen: true, status: 'Open', pendingInterestCount: 3, pendingTradeCount: 1 };
const LATE = {
  ...FACTS,
  status: 'In Progress',
  providerName: 'Hana Sato',
  clockInTime: inHours(20.1),
  clockOutTime: inHours(28),
};
const ASSIGNED = { ...FACTS, status: 'Assigned', providerName: 'Milo Vance', techBagRequired: true };

const OFFER: TradeBoardShift = {
  ...FACTS,
  shiftId: 'offer',
  facilityName: '',
  originalProviderName: 'Hana Sato',
  tradeNotes: 'My sister marries that day',
  eventTimeZone: FACTS.timeZone,
  eventId: '',
  eventDivisions: [],
  requiredRoles: [],
  originalProviderId: '',
  offeredAt: inHours(-5),
  userHasRequested: false,
};

const REQUEST: MyShiftRequest = {
  requestId: '',
  shiftId: '',
  requestingProviderId: '',
  originalProviderId: null,
  resolvedAt: null,
  resolvedById: null,
  shift: { ...FACTS, facilityName: '', eventTimeZone: FACTS.timeZone },
  requestType: 'coverage',
  status: 'pending',
  originalProviderName: 'Hana Sato',
  createdAt: inHours(-30),
  notes: 'I know the venue well.',
};

const ROLES = [
  'Operations',
  'RIDARU',
  'Logistics',
  'Scribe',
  'EMT',
  'Paramedic',
  'RN',
  'Physician',
  'Lifeguard',
];

export function ShiftsPage() {
  return (
    <>
      <Example name="ShiftCard: provider">
        <ShiftCard
          variant="provider"
          {...FACTS}
          techBagRequired
          openingsTotal={3}
          requestCount={1}
          assignedFacility="Main tent"
          unitIdentifier="Bike 4"
          locationHint="Gate C"
          notesPresent
          hasConflict
          onPickInterest={ignore}
          onRequestDecline={ignore}
        />
      </Example>
      <Example name="ShiftCard: admin">
        <Columns>
          <ShiftCard variant="admin" {...OPEN} onPress={ignore} />
          <ShiftCard variant="admin" {...ASSIGNED} onPress={ignore} />
        </Columns>
      </Example>
      <Example name="ShiftCard: admin, without a border">
        <ShiftCard variant="admin" hideBorder {...OPEN} onPress={ignore} />
        <ShiftCard variant="admin" hideBorder {...LATE} selectable selected onPress={ignore} />
        <ShiftCard variant="admin" hideBorder {...ASSIGNED} status="Unpublished" onPress={ignore} />
      </Example>
      <Example name="ShiftSection, ShiftRowCard">
        <ShiftSection title="Tonight" count={2} icon="moon">
          <ShiftRowCard shift={ASSIGNED} onPress={ignore} />
          <ShiftRowCard shift={OPEN} />
        </ShiftSection>
      </Example>
      <Example name="ShiftRoleChip">
        <Row wrap gap="sm">
          {ROLES.map((role) => (
            <ShiftRoleChip key={role} role={role} />
          ))}
        </Row>
      </Example>
      <Example name="TradeShiftCard, PendingRequestCard">
        <Columns>
          <TradeShiftCard shift={OFFER} hasConflict={false} onCover={ignore} onDismiss={ignore} />
          <PendingRequestCard request={REQUEST} cancelling={false} onCancel={ignore} />
        </Columns>
      </Example>
      <Example name="SchedulingSearchBar">
        <EventFilters />
      </Example>
      <Modals />
    </>
  );
}

function EventFilters() {
  const [filters, setFilters] = useState<SchedulingSearchFilters>({ query: '' });
  return <SchedulingSearchBar filters={filters} onFiltersChange={setFilters} />;
}

function Modals() {
  const [open, setOpen] = useState<'request' | 'offer' | null>(null);
  const modal = { onClose: () => setOpen(null), onSubmit: async () => ignore() };
  return (
    <Example name="RequestShiftModal, OfferTradeModal">
      <Button kind="secondary" label="Request a shift" onPress={() => setOpen('request')} />
      <Button kind="secondary" label="Offer a shift" onPress={() => setOpen('offer')} />
      <RequestShiftModal {...modal} visible={open === 'request'} shift={OFFER} requestType="coverage" />
      <OfferTradeModal {...modal} visible={open === 'offer'} shift={{ ...OFFER, locationHint: null }} />
    </Example>
  );
}
