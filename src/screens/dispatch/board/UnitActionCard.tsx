import type { ReactNode } from 'react';
import { KeyboardAvoidingView, ScrollView, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { isLeftAlone, type CadIncidentRow, type CadUnitRow } from '@/api/dispatch/board';
import { getUnitStatusColor, isTransportCapable } from '@/api/dispatch/vocabulary';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Divider } from '@/components/basics/Divider';
import { Icon, type IconName } from '@/components/basics/Icon';
import { IconText } from '@/components/basics/IconText';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { TouchableChoice } from '@/components/basics/TouchableChoice';
import { useColor, useStatusInk } from '@/components/basics/useColor';
import { Figure } from '@/components/dispatch/Figure';
import {
  formatComing,
  formatCrewShiftTimes,
  formatElapsed,
  formatGpsAge,
  getGpsColor,
} from '@/components/dispatch/unitTimes';
import { useIsTight, useTextRoom } from '@/components/basics/useTextRoom';
import { Layer } from '@/components/overlays/Layer';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { useResponsive } from '@/components/screen/useResponsive';
import { useIsSaving, useUnit } from '@/contexts/dispatch/BoardProvider';
import { useBoardWrites } from '@/contexts/dispatch/useBoardWrites';
import { radii, spacing } from '@/theme/tokens';

import { PartTitle, UnitActions } from './UnitActions';
import { BadgeOf, LeftAlone } from './UnitCard';
import { Post, usePostField } from './UnitPost';
import { LOGGED_OFF } from './unitSections';
import { useNowOf } from './useNowOf';

interface UnitActionCardProps {
  /** Null while the card is closed. */
  unitId: string | null;
  openIncident: CadIncidentRow | null;
  onClose: () => void;
  onHistory: (unit: CadUnitRow) => void;
}

/** One unit and what can be done with it, over whatever is open. */
export function UnitActionCard({ unitId, openIncident, onClose, onHistory }: UnitActionCardProps) {
  const unit = useUnit(unitId);
  const post = usePostField(unit);
  const close = () => post.leave(onClose);
  return (
    <Layer visible={Boolean(unit)} transparent animationType="slide" onRequestClose={close}>
      {unit && (
        <OpenCard
          key={unit.id}
          unit={unit}
          post={<Post field={post} />}
          openIncident={openIncident}
          onClose={close}
          onHistory={() => post.leave(() => onHistory(unit))}
        />
      )}
    </Layer>
  );
}

interface OpenCardProps {
  unit: CadUnitRow;
  post: ReactNode;
  openIncident: CadIncidentRow | null;
  onClose: () => void;
  onHistory: () => void;
}

function OpenCard({ unit, post, openIncident, onClose, onHistory }: OpenCardProps) {
  const insets = useSafeAreaInsets();
  const now = useNowOf(unit);
  const { isTablet } = useResponsive();
  const isLoggedOff = unit.status === LOGGED_OFF;
  return (
    <KeyboardAvoidingView behavior="padding" style={{ flex: 1 }}>
      <Column
        fill
        justify="end"
        // On tablets the board shows behind the card.
        background={isTablet ? '#00000080' : 'background'}
        style={{ paddingTop: insets.top, paddingLeft: insets.left, paddingRight: insets.right }}
      >
        <Column
          background="surface"
          border
          maxWidth={FRAME_WIDTHS.text}
          style={{ maxHeight: '85%', borderTopLeftRadius: radii.lg, borderTopRightRadius: radii.lg }}
        >
          <ScrollView
            keyboardShouldPersistTaps="handled"
            style={{ flexGrow: 0 }}
            contentContainerStyle={{
              gap: spacing.md,
              padding: spacing.md,
              paddingBottom: insets.bottom + spacing.md,
            }}
          >
            <Heading unit={unit} now={now} onClose={onClose} />
            {!isLoggedOff && <Status unit={unit} now={now} />}
            {post}
            <Crew unit={unit} />
            {isTransportCapable(unit.unit_type) && <Transport unit={unit} />}
            <UnitActions unit={unit} openIncident={openIncident} onDone={onClose} />
            {!isLoggedOff && <Figures unit={unit} />}
            <Divider inset={0} />
            <Button kind="plain" icon="time-outline" label="View Unit History" onPress={onHistory} />
          </ScrollView>
        </Column>
      </Column>
    </KeyboardAvoidingView>
  );
}

interface AtTime {
  unit: CadUnitRow;
  now: number;
}

function Heading({ unit, now, onClose }: AtTime & { onClose: () => void }) {
  const color = getGpsColor(unit.last_gps_update, now);
  const age = formatGpsAge(unit.last_gps_update, now);
  const isTight = useIsTight();
  const texts = (
    <Column fill={!isTight} gap={2}>
      <Text size="action" weight="semiBold" heading={1}>
        {unit.unit_type || 'Unit'}
      </Text>
      <IconText icon="radio-outline" size="note" color={color}>
        {`GPS ${color === 'success' ? 'live' : 'stale'} (${age})`}
      </IconText>
    </Column>
  );
  return (
    <Column gap="sm">
      <Row gap={12}>
        <BadgeOf unit={unit} />
        {isTight ? <Column fill /> : texts}
        <IconButton icon="close" label="Close" onPress={onClose} />
      </Row>
      {isTight && texts}
    </Column>
  );
}

function Status({ unit, now }: AtTime) {
  const elapsed = formatElapsed(unit.status_changed_at, now);
  return (
    <Row gap="sm">
      <Text shrink size="heading" weight="bold" color={useStatusInk(getUnitStatusColor(unit.status))}>
        {unit.status}
      </Text>
      {elapsed !== '' && <Badge label={elapsed} />}
    </Row>
  );
}

function Crew({ unit }: { unit: CadUnitRow }) {
  const crew = unit.crew_data ?? [];
  const present = useColor('success');
  const absent = useColor('iconMuted');
  return (
    <Column gap="sm">
      <PartTitle text="CREW" />
      {isLeftAlone(unit) && <LeftAlone />}
      {crew.length === 0 && <Text>{unit.crew_names || 'No crew assigned'}</Text>}
      {crew.map(({ bubble_user_id: id, name, checked_in: isHere, shift_start: start, shift_end: end }) => (
        <Row key={id} accessible gap="sm">
          <View
            role="img"
            aria-label={isHere ? 'Checked in' : 'Not checked in'}
            style={{ width: 10, height: 10, borderRadius: 5, backgroundColor: isHere ? present : absent }}
          />
          <Column fill>
            <Text>{name}</Text>
            {start && end && (
              <Text size="note" color="textSecondary">
                {formatCrewShiftTimes(start, end)}
              </Text>
            )}
          </Column>
        </Row>
      ))}
    </Column>
  );
}

function Transport({ unit }: { unit: CadUnitRow }) {
  return (
    <Column gap="sm">
      <PartTitle text="TRANSPORT" />
      <Row gap="sm">
        <TransportMode unit={unit} mode="supine" label="Supine" icon="bed-outline" />
        <TransportMode unit={unit} mode="seated" label="Seated" icon="heart-outline" />
      </Row>
    </Column>
  );
}

interface TransportModeProps {
  unit: CadUnitRow;
  mode: 'supine' | 'seated';
  label: string;
  icon: IconName;
}

function TransportMode({ unit, mode, label, icon }: TransportModeProps) {
  const writes = useBoardWrites();
  return (
    <TouchableChoice
      accessibilityRole="checkbox"
      accessibilityLabel={label}
      isChosen={unit.transport_mode === mode}
      color="primary"
      background="card"
      disabled={useIsSaving(unit)}
      onPress={() => void writes.toggleTransport(unit, mode)}
      style={{ flex: 1, padding: spacing.sm, borderRadius: radii.sm }}
    >
      <Row gap="sm" justify="center">
        <Icon name={icon} />
        <Text shrink weight="semiBold">
          {label}
        </Text>
      </Row>
    </TouchableChoice>
  );
}

function Figures({ unit }: { unit: CadUnitRow }) {
  const style = useTextRoom(76);
  return (
    <Row gap="sm" wrap align="start">
      <Figure style={style} value={unit.total_responses} label="Responses" />
      <Figure style={style} value={unit.meal_counter} label="Meals" />
      {unit.shift_end && <Figure style={style} value={formatComing(unit.shift_end)} label="Shift Ends" />}
    </Row>
  );
}
