import { useState } from 'react';

import { newLocalId } from '@/api/scheduling/newId';
import {
  createFacility,
  deleteFacility,
  eventFacilities,
  FacilityInUseError,
  venueFacilityTemplates,
  type MedicalFacility,
  type VenueFacilityTemplate,
} from '@/api/facilities';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { IconButton } from '@/components/basics/IconButton';
import { Spinner } from '@/components/basics/Spinner';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { useTextRoom } from '@/components/basics/useTextRoom';
import { usePicker } from '@/components/editors/usePicker';
import { useSending } from '@/components/forms/useSending';
import { RowGroup } from '@/components/lists/RowGroup';
import { facilityForm } from '@/components/scheduling/placePickers';
import { ErrorBanner } from '@/components/states/ErrorBanner';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { explainError } from '@/lib/text/errorText';
import { askFirst } from '@/services/ask';

import type { SettingsPart } from './EventSettingsScreen';
import { NonePlaced, PlacesTitle } from './places';
import { useSteadyOrder } from './useSteadyOrder';

const LEVEL_COLORS: Partial<Record<string, string>> = {
  BLS: '#2659D2',
  ALS: '#C22026',
  Mixed: '#7C3AED',
  Specialty: '#D97706',
};

const FIELD = 'event_settings_facility';

/** The event's tents, and those that its venue keeps from earlier events. */
export function FacilitiesSection({ event, userCanEdit }: SettingsPart) {
  const { bubble_id: eventId, venue } = event;
  const loaded = useLoaded(eventFacilities(eventId));
  const { data } = loaded;
  const facilities = useSteadyOrder(data ?? []);
  const [deleting, setDeleting] = useState<string | null>(null);
  const { isSending: isDeleting, run } = useSending();
  // A tent that the form has saved loads by itself.
  const openForm = usePicker(facilityForm, FIELD, () => undefined);
  const openFor = (facility?: MedicalFacility) =>
    openForm({
      eventId,
      venueBubbleId: venue ?? undefined,
      facility: facility && {
        bubbleId: facility.id,
        name: facility.facilityName,
        level: facility.level,
      },
    });

  if (!data) return <NotLoaded {...loaded} failedTitle="Failed to load facilities." />;

  function remove({ id, facilityName }: MedicalFacility) {
    const go = async () => {
      setDeleting(id);
      await run(() => deleteFacility(id), {
        explain: (error) =>
          error instanceof FacilityInUseError
            ? { title: 'Facility in use', message: error.message }
            : { title: 'Delete failed', message: explainError(error, 'Failed to delete facility.') },
      });
      setDeleting(null);
    };
    askFirst(
      'Delete facility?',
      `"${facilityName || id}" will be removed from this event. This cannot be undone.`,
      { yes: 'Delete', isDestructive: true, then: go },
    );
  }

  return (
    <Column gap="md">
      <PlacesTitle title="Medical Facilities" onAdd={userCanEdit ? () => openFor() : undefined} />
      {userCanEdit && venue && <Import eventId={eventId} venueId={venue} facilities={facilities} />}
      {facilities.length === 0 ? (
        <NonePlaced text="No facilities yet." onAdd={userCanEdit ? () => openFor() : undefined} />
      ) : (
        <RowGroup>
          {facilities.map((facility) => (
            <FacilityRow
              key={facility.id}
              facility={facility}
              disabled={isDeleting}
              isDeleting={facility.id === deleting}
              onEdit={userCanEdit ? () => openFor(facility) : undefined}
              onDelete={() => remove(facility)}
            />
          ))}
        </RowGroup>
      )}
    </Column>
  );
}

interface FacilityRowProps {
  facility: MedicalFacility;
  disabled: boolean;
  isDeleting: boolean;
  /** Absent if the user may not edit tents. */
  onEdit?: () => void;
  onDelete: () => void;
}

function FacilityRow({ facility, disabled, isDeleting, onEdit, onDelete }: FacilityRowProps) {
  const { id, facilityName, level, type } = facility;
  const named = facilityName || 'facility';
  return (
    <Row wrap justify="end" gap="sm" padX="md" padY="xs" style={{ minHeight: 56 }}>
      <NameAndLevel name={facilityName || id} level={level || type} />
      {onEdit && (
        <Row gap="sm">
          <IconButton icon="create-outline" label={`Edit ${named}`} disabled={disabled} onPress={onEdit} />
          {isDeleting ? (
            <Spinner label="Deleting" style={{ width: 48 }} />
          ) : (
            <IconButton
              icon="trash-outline"
              label={`Delete ${named}`}
              color="destructive"
              disabled={disabled}
              onPress={onDelete}
            />
          )}
        </Row>
      )}
    </Row>
  );
}

function NameAndLevel({ name, level }: { name: string; level: string | null }) {
  const room = useTextRoom(110);
  return (
    <Row wrap style={[{ columnGap: 12, rowGap: 4 }, room]}>
      <Text shrink weight="medium">
        {name}
      </Text>
      {level ? <Badge label={level} tone={LEVEL_COLORS[level] ?? 'neutral'} /> : null}
    </Row>
  );
}

interface ImportProps {
  eventId: string;
  venueId: string;
  facilities: readonly MedicalFacility[];
}

/** Tents that earlier events at the venue had, and this one hasn't. */
function Import({ eventId, venueId, facilities }: ImportProps) {
  const { user } = useAuth();
  const { data: templates = [] } = useLoaded(venueFacilityTemplates(venueId));
  const [isOpen, setOpen] = useState(false);
  const [importing, setImporting] = useState<string | null>(null);
  const [error, setError] = useState<string | null>(null);
  /** The ids of new tents. Another try after a lost answer uses the same id, and so adds no second tent. */
  const [ids] = useState(() => new Map<string, string>());
  const { run } = useSending();

  const same = (name: string) => name.trim().toLowerCase();
  const taken = new Set(facilities.map(({ facilityName }) => same(facilityName)).filter(Boolean));
  const missing = templates.filter(({ facilityName }) => !taken.has(same(facilityName)));
  if (missing.length === 0) return null;

  const add = ({ id, facilityName, level }: VenueFacilityTemplate) =>
    run(
      async () => {
        setImporting(id);
        setError(null);
        if (!ids.has(id)) ids.set(id, newLocalId('facility'));
        const made = { id: ids.get(id)!, level, createdBy: user?.userId };
        await createFacility(eventId, facilityName, made).finally(() => setImporting(null));
        ids.delete(id);
      },
      { failureMessage: 'Failed to import facility.', tell: (_, message) => setError(message) },
    );

  return (
    <Column gap="sm">
      <Row>
        <TextButton
          label={isOpen ? 'Hide' : `Import (${missing.length})`}
          aria-expanded={isOpen}
          onPress={() => setOpen(!isOpen)}
        />
      </Row>
      <ErrorBanner message={error} />
      {isOpen && (
        <RowGroup title="Saved at this venue">
          {missing.map((template) => (
            <Row wrap justify="end" key={template.id} gap="sm" padX="md" padY="xs" style={{ minHeight: 56 }}>
              <NameAndLevel name={template.facilityName} level={template.level} />
              <TextButton
                accessibilityLabel={`Add ${template.facilityName}`}
                label={importing === template.id ? 'Adding…' : 'Add'}
                disabled={importing === template.id}
                onPress={() => void add(template)}
              />
            </Row>
          ))}
        </RowGroup>
      )}
    </Column>
  );
}
