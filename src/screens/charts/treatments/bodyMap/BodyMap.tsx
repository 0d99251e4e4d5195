/*
 * Leads the user from a tap on the figure to a named place on the body. A tap sets `region`, which
 * opens a sheet with its parts; for an IV the chosen part is reported at once, while for an injury
 * it is held in `place` and a second sheet asks for the kind. These two states alone decide which
 * sheet is open, and both are reset before a result is reported.
 */
import { useState } from 'react';

import type { BodyCoords } from '@/api/charts/treatments';
import { Text } from '@/components/basics/Text';
import { Segments } from '@/components/fields/Segments';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { colors } from '@/theme/tokens';

import { ChoiceRow, ChoiceSheet } from '../ChoiceSheet';
import { BodyFigure, type BodyMapMarker } from './BodyFigure';
import {
  BODY_REGIONS,
  INJURY_TYPES,
  IV_COMPATIBLE_REGION_IDS,
  type BodyRegion,
  type BodySide,
  type BodySubRegion,
  type InjuryTypeOption,
} from './bodyRegions';

/** Where an IV is placed. Without a subregion, the region in general is meant. */
export type IvSiteSelection = BodyCoords;

/**
 * Carries the side because many regions can be seen in both views and the region's id doesn't tell
 * which one was tapped.
 */
export interface InjuryMark extends BodyCoords {
  injuryType: string;
  injuryTypeLabel: string;
  bodySide: BodySide;
}

interface BodyMapProps {
  /** Places an IV, or marks an injury. */
  mode?: 'iv' | 'injury';
  /**
   * Called only in "iv" mode, and `onInjuryMarked` only outside it.
   */
  onIVPlaced?: (site: IvSiteSelection) => void;
  onInjuryMarked?: (injury: InjuryMark) => void;
  markers?: readonly BodyMapMarker[];
  onClose?: () => void;
}

/** Names a place on the patient by a tap on a figure. */
export function BodyMap({ mode, onIVPlaced, onInjuryMarked, markers = [], onClose }: BodyMapProps) {
  // Without a mode, the map marks injuries.
  const isForIv = mode === 'iv';
  const [side, setSide] = useState<BodySide>('anterior');
  // Stays set while the kind of injury is asked, so the region remains highlighted on the figure
  // behind the second sheet.
  const [region, setRegion] = useState<BodyRegion | null>(null);
  /** The place of an injury, while the user is asked what kind of injury it is. */
  const [place, setPlace] = useState<BodyCoords | null>(null);

  // Closes whichever sheet is open. Both sheets also use it when dismissed, so leaving the second
  // one drops the whole choice and doesn't lead back to the parts.
  function clear() {
    setRegion(null);
    setPlace(null);
  }

  // Without a part, the two subregion keys are left out altogether. The left elbow with its AC
  // gives "elbow_l", "Left Elbow", "ac_l" and "Left AC (antecubital)".
  function choosePart(chosen: BodyRegion, part?: BodySubRegion) {
    const coords: BodyCoords = {
      regionId: chosen.id,
      regionLabel: chosen.label,
      ...(part && { subRegionId: part.id, subRegionLabel: part.label }),
    };
    // Setting the place hides the sheet of parts and shows the one of injury types, since their
    // `visible` conditions exclude each other.
    if (!isForIv) return setPlace(coords);
    clear();
    onIVPlaced?.(coords);
  }

  function chooseInjury({ key, label }: InjuryTypeOption) {
    // `place` is still readable below, because a state setter changes the value for the next
    // render and not the constant of this one.
    clear();
    if (place) onInjuryMarked?.({ ...place, injuryType: key, injuryTypeLabel: label, bodySide: side });
  }

  return (
    <Screen
      header={
        <ScreenHeader
          title={isForIv ? 'Select IV Site' : 'Mark Injury'}
          rightIcon={onClose && 'close'}
          rightLabel={onClose && 'Close'}
          onRightPress={onClose}
        />
      }
    >
      <Segments label="View" color={colors.hvBlue} options={VIEWS} value={side} onChange={setSide} />
      <Text align="center" color="textSecondary">
        {isForIv ? 'Tap an area to select the IV insertion site' : 'Tap a body region to mark an injury'}
      </Text>
      <BodyFigure
        side={side}
        regions={BODY_REGIONS.filter(
          ({ id, sides }) => sides.includes(side) && (!isForIv || IV_COMPATIBLE_REGION_IDS.has(id)),
        )}
        selectedId={region?.id}
        markers={markers}
        onPress={setRegion}
      />
      <ChoiceSheet
        title={region?.label ?? ''}
        visible={region !== null && place === null}
        onClose={clear}
        mostHeight="60%"
      >
        {region?.subRegions.map((part) => (
          <ChoiceRow key={part.id} label={part.label} onPress={() => choosePart(region, part)} />
        ))}
        {region && (
          <ChoiceRow
            label={`General — ${region.label}`}
            color="textSecondary"
            onPress={() => choosePart(region)}
          />
        )}
      </ChoiceSheet>
      <ChoiceSheet title="Injury Type" visible={place !== null} onClose={clear} mostHeight="60%">
        {INJURY_TYPES.map((type) => (
          <ChoiceRow key={type.key} sign={type.icon} label={type.label} onPress={() => chooseInjury(type)} />
        ))}
      </ChoiceSheet>
    </Screen>
  );
}

/**
 * Can stand below the component because it is read only when that renders, after the module has
 * loaded.
 */
const VIEWS: readonly { key: BodySide; label: string }[] = [
  { key: 'anterior', label: 'Front' },
  { key: 'posterior', label: 'Back' },
];
