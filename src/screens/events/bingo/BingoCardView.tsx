/*
 * Draws a bingo grid of five by five from a game's items and the tents' marks, with the result and
 * a legend of the tents' colors below. A tap goes through `mark`, which shows the cell as marked
 * at once, sends it and then drops the local entry, so that from then on `completions` alone
 * decides. The grid counts positions, whereas items and marks go by cell index;
 * `gridPositionToCellIndex` leads from one to the other.
 */
import { useState } from 'react';
import { useWindowDimensions } from 'react-native';

import { markCell, type BingoCompletion, type BingoGameRecord } from '@/api/bingo/games';
import { getFacilityColor, gridPositionToCellIndex } from '@/api/bingo/rules';
import type { MedicalFacility } from '@/api/facilities';
import { Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Text } from '@/components/basics/Text';
import { Strip } from '@/components/lists/Strip';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { useAuth } from '@/contexts/session/AuthProvider';
import { attempt } from '@/services/attempt';
import { colors } from '@/theme/tokens';

import type { EventRoutes } from '../routes';
import { BingoCell, TentDot } from './BingoCell';

type Visit = EventRoutes['BingoGame'];

interface BingoCardViewProps extends Pick<Visit, 'facilityId' | 'facilityName' | 'isOps'> {
  game: BingoGameRecord;
  completions: readonly BingoCompletion[];
  facilities: readonly MedicalFacility[];
}

const GAP = 4;
/** The screen's and the card's margins, and the gaps between the cells. */
const NOT_CELLS = 72;
const BY_FIVE = [0, 1, 2, 3, 4];

/** The card as it is played, with everybody's marks. */
export function BingoCardView(props: BingoCardViewProps) {
  const { game, completions, facilities, facilityId, facilityName, isOps } = props;
  const { user } = useAuth();
  const window = useWindowDimensions();
  // A window 392 wide gives (392 - 72) / 5 = 64 for a cell, provided the text frame isn't narrower
  // than that. Beyond the frame's width, cells stop growing.
  const size = (Math.min(window.width, FRAME_WIDTHS.text) - NOT_CELLS) / BY_FIVE.length;
  const isOver = game.status === 'completed';
  // A mark belongs to a tent, so without a facility the card can only be looked at, just as after
  // the game's end.
  const canPlay = !isOver && Boolean(facilityId);
  // Cells and legend both hand this same list to `getFacilityColor`, so that a tent's dots match
  // its entry in the legend.
  const ids = facilities.map(({ id }) => id);

  /** Cells that look marked until the server has answered, but win nothing yet. */
  const [sent, setSent] = useState<readonly number[]>([]);
  // Entries are added and removed with functional updates, because several cells may be under way
  // at once: with 3 and 7 sent, the answer for 3 leaves [7].
  async function mark(cell: number) {
    setSent((before) => [...before, cell]);
    await attempt(
      async () =>
        user && facilityId
          ? markCell(game.id, cell, {
              id: user.userId,
              name: user.firstName || 'Staff',
              facilityId,
              facilityName: facilityName ?? '',
            })
          : false,
      { failureTitle: 'Error', failureMessage: 'Failed to mark cell. Check your connection.' },
    );
    // This runs after a failure that `attempt` has reported as well as after success. A mark that
    // failed therefore disappears again, and one that succeeded stays through its entry in
    // `completions`.
    setSent((before) => before.filter((other) => other !== cell));
  }

  return (
    <>
      <Card pad={12} gap={GAP}>
        <Row gap={GAP} aria-hidden>
          {[...'BINGO'].map((letter) => (
            <Text
              key={letter}
              size="heading"
              weight="bold"
              color="primary"
              align="center"
              maxFontSizeMultiplier={1.3}
              style={{ width: size }}
            >
              {letter}
            </Text>
          ))}
        </Row>
        {BY_FIVE.map((row) => (
          <Row key={row} gap={GAP}>
            {BY_FIVE.map((column) => {
              // Row 1, column 3 is position 1 * 5 + 3 = 8. The free cell has no index, and so
              // neither an item nor marks.
              const cell = gridPositionToCellIndex(row * BY_FIVE.length + column);
              if (cell === 'FREE') return <BingoCell key={column} size={size} isFree />;
              const marks = completions.filter((mark) => mark.cell_index === cell);
              // Marks are compared by tent and not by user, so a colleague's mark counts as one's
              // own. Such cells are disabled, which keeps a tent from marking one twice here.
              const isMine =
                sent.includes(cell) || marks.some((mark) => mark.facility_bubble_id === facilityId);
              return (
                <BingoCell
                  key={column}
                  size={size}
                  label={game.items[cell]}
                  isMyMark={isMine}
                  dots={marks.map((mark) => getFacilityColor(mark.facility_bubble_id, ids))}
                  disabled={!canPlay || isMine}
                  onPress={() => void mark(cell)}
                />
              );
            })}
          </Row>
        ))}
      </Card>
      {isOver && (
        <Row background="success" radius="md" pad="md" justify="center">
          <Text shrink size="action" weight="bold" color={colors.background} align="center">
            {`🏆 ${game.winner_name || 'Winner'} got BINGO!`}
          </Text>
        </Row>
      )}
      <FacilityLegend facilities={facilities} allFacilityIds={ids} myFacilityId={facilityId} />
      <Text size="note" color="textSecondary" align="center">
        {canPlay
          ? `Tap a cell to mark it for ${facilityName || 'your tent'}`
          : isOver
            ? 'This game has ended'
            : isOps
              ? 'You are viewing as ops (no facility assigned)'
              : 'Assign to a facility to play'}
      </Text>
    </>
  );
}

interface FacilityLegendProps {
  facilities: readonly MedicalFacility[];
  allFacilityIds: readonly string[];
  /**
   * Undefined for viewers without a tent, in which case no entry is set off as theirs.
   */
  myFacilityId?: string;
}

function FacilityLegend({ facilities, allFacilityIds, myFacilityId }: FacilityLegendProps) {
  if (facilities.length === 0) return null;
  return (
    <Strip>
      <Row gap="md">
        {facilities.map(({ id, facilityName }) => {
          const isMine = id === myFacilityId;
          return (
            <Row key={id} gap="xs">
              <TentDot size={10} color={getFacilityColor(id, allFacilityIds)} />
              <Text
                size="label"
                weight={isMine ? 'bold' : 'regular'}
                color={isMine ? 'textPrimary' : 'textQuiet'}
              >
                {isMine ? `${facilityName} (You)` : facilityName}
              </Text>
            </Row>
          );
        })}
      </Row>
    </Strip>
  );
}
