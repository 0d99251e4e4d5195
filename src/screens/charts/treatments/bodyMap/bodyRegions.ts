/**
 * Defines the tappable regions of the body, their parts and the kinds of injury, along with the
 * geometry to draw them. Shapes are stored once, as seen from behind, and `shapeIn` mirrors them
 * for the front. Regions on the body's midline are written out in full, while limbs are written
 * for the left only and doubled by `bothOf` when the module loads. `boundsOf` reduces a shape of
 * any type to a box, from which buttons and markers are placed.
 */
export type BodySide = 'anterior' | 'posterior';

export type BodyShape =
  | { type: 'circle'; cx: number; cy: number; r: number }
  | { type: 'ellipse'; cx: number; cy: number; rx: number; ry: number }
  | { type: 'rect'; x: number; y: number; width: number; height: number; rx?: number };

/** Charts store its id and its label. */
export interface BodySubRegion {
  id: string;
  label: string;
}

/**
 * The id must be unique among all regions: it serves as the key in lists, and a marker takes the
 * first region that matches.
 */
export interface BodyRegion extends BodySubRegion {
  /** The views in which it can be seen. */
  sides: readonly BodySide[];
  /** The region on the back view, where the patient's left is also the viewer's left. */
  shape: BodyShape;
  /**
   * Holds only the specific parts. The row for the region in general is added by the body map
   * itself.
   */
  subRegions: readonly BodySubRegion[];
}

/** The figure's drawing space. */
export const BODY_WIDTH = 200;
export const BODY_HEIGHT = 360;

const BOTH = ['anterior', 'posterior'] as const;
const FRONT = ['anterior'] as const;
const BACK = ['posterior'] as const;

/**
 * Takes the top left corner, unlike `ellipse`, which takes the center.
 */
const rect = (x: number, y: number, width: number, height: number): BodyShape => ({
  type: 'rect',
  x,
  y,
  width,
  height,
  rx: 4,
});
const ellipse = (cx: number, cy: number, rx: number, ry: number): BodyShape => ({
  type: 'ellipse',
  cx,
  cy,
  rx,
  ry,
});

/**
 * Turns labels by id into a list. String keys keep the order in which they are written, so that is
 * also the order of the rows on the sheet.
 */
const parts = (labels: Record<string, string>): BodySubRegion[] =>
  Object.entries(labels).map(([id, label]) => ({ id, label }));

/**
 * Each shape here is centered on x = 100, so mirroring leaves it where it is: for the chest, 200 -
 * 68 - 64 = 68. A shape off the center would jump between the front and the back view.
 */
const MIDDLE: BodyRegion[] = [
  {
    id: 'head',
    label: 'Head',
    sides: BOTH,
    shape: { type: 'circle', cx: 100, cy: 32, r: 24 },
    subRegions: parts({
      forehead: 'Forehead',
      face: 'Face',
      scalp: 'Scalp',
      occiput: 'Occiput (back of head)',
      ear_l: 'Left Ear',
      ear_r: 'Right Ear',
    }),
  },
  {
    id: 'neck',
    label: 'Neck',
    sides: BOTH,
    shape: rect(86, 56, 28, 20),
    subRegions: parts({ neck_ant: 'Anterior Neck', neck_post: 'Posterior Neck' }),
  },
  {
    id: 'chest',
    label: 'Chest',
    sides: FRONT,
    shape: rect(68, 76, 64, 52),
    subRegions: parts({ chest_l: 'Left Chest', chest_r: 'Right Chest', sternum: 'Sternum' }),
  },
  {
    id: 'upper_back',
    label: 'Upper Back',
    sides: BACK,
    shape: rect(68, 76, 64, 36),
    subRegions: parts({ upper_back_l: 'Left Upper Back', upper_back_r: 'Right Upper Back' }),
  },
  {
    id: 'abdomen',
    label: 'Abdomen',
    sides: FRONT,
    shape: rect(72, 128, 56, 44),
    subRegions: parts({
      abd_ruq: 'RUQ',
      abd_luq: 'LUQ',
      abd_rlq: 'RLQ',
      abd_llq: 'LLQ',
      umbilicus: 'Umbilicus',
    }),
  },
  {
    id: 'lower_back',
    label: 'Lower Back',
    sides: BACK,
    shape: rect(72, 112, 56, 44),
    subRegions: parts({
      lower_back_l: 'Left Lower Back',
      lower_back_r: 'Right Lower Back',
      lumbar: 'Lumbar Spine',
    }),
  },
  {
    id: 'pelvis',
    label: 'Pelvis / Groin',
    sides: BOTH,
    shape: rect(76, 172, 48, 24),
    subRegions: parts({ pelvis_l: 'Left Hip', pelvis_r: 'Right Hip', sacrum: 'Sacrum / Coccyx' }),
  },
];

interface Limb {
  /**
   * Without a side; `bothOf` appends "_l" or "_r".
   */
  id: string;
  label: string;
  /**
   * The shape of the left limb on the back view, so on the viewer's left. The right one is
   * computed from it.
   */
  left: BodyShape;
  /** Labels by id. "@" in an id becomes "l" or "r", and each label gets "Left" or "Right" in front. */
  parts: Record<string, string>;
}

const LIMBS: Limb[] = [
  {
    id: 'shoulder',
    label: 'Shoulder',
    left: rect(40, 76, 28, 24),
    parts: {
      'shoulder_@_ant': 'Shoulder (anterior)',
      'shoulder_@_post': 'Shoulder (posterior)',
      'deltoid_@': 'Deltoid',
    },
  },
  {
    id: 'upper_arm',
    label: 'Upper Arm',
    left: rect(36, 100, 24, 36),
    parts: { 'bicep_@': 'Bicep', 'tricep_@': 'Tricep' },
  },
  {
    id: 'elbow',
    label: 'Elbow',
    left: ellipse(44, 148, 13, 10),
    parts: { 'ac_@': 'AC (antecubital)', 'elbow_lat_@': 'Lateral Elbow' },
  },
  {
    id: 'forearm',
    label: 'Forearm',
    left: rect(33, 158, 22, 40),
    parts: { 'forearm_ant_@': 'Forearm (anterior)', 'forearm_post_@': 'Forearm (posterior)' },
  },
  {
    id: 'wrist_hand',
    label: 'Wrist / Hand',
    left: rect(30, 198, 28, 28),
    parts: { 'wrist_@': 'Wrist', 'hand_@': 'Hand' },
  },
  {
    id: 'thigh',
    label: 'Thigh',
    left: rect(72, 196, 28, 52),
    parts: { 'thigh_ant_@': 'Thigh (anterior)', 'thigh_post_@': 'Thigh (posterior)' },
  },
  {
    id: 'knee',
    label: 'Knee',
    left: ellipse(86, 258, 14, 10),
    parts: { 'knee_@_ant': 'Knee (anterior)', 'patella_@': 'Patella' },
  },
  {
    id: 'lower_leg',
    label: 'Lower Leg',
    left: rect(74, 268, 24, 56),
    parts: { 'shin_@': 'Shin', 'calf_@': 'Calf' },
  },
  {
    id: 'ankle_foot',
    label: 'Ankle / Foot',
    left: rect(70, 324, 32, 24),
    parts: { 'ankle_@': 'Ankle', 'foot_@': 'Foot' },
  },
];

/**
 * Makes the left and the right region from one limb. The thigh becomes "thigh_l" at x = 72 and
 * "thigh_r" at 200 - 72 - 28 = 100, and its part "thigh_ant_@" becomes "thigh_ant_l" with the
 * label "Left Thigh (anterior)". `replace` with a string changes only the first "@", so an id may
 * contain just one.
 */
function bothOf({ id, label, left, parts: partsOf }: Limb): BodyRegion[] {
  return (['l', 'r'] as const).map((letter) => {
    const side = letter === 'l' ? 'Left' : 'Right';
    return {
      id: `${id}_${letter}`,
      label: `${side} ${label}`,
      sides: BOTH,
      shape: letter === 'l' ? left : mirrored(left),
      subRegions: Object.entries(partsOf).map(([part, name]) => ({
        id: part.replace('@', letter),
        label: `${side} ${name}`,
      })),
    };
  });
}

/** All regions, in the order of drawing. */
export const BODY_REGIONS: readonly BodyRegion[] = [...MIDDLE, ...LIMBS.flatMap(bothOf)];

/**
 * Holds finished region ids, so limbs need their side: "elbow" becomes "elbow_l" and "elbow_r",
 * while "neck" has none. These are plain strings that the compiler doesn't compare with the
 * regions, so a renamed region would silently vanish from the IV map.
 */
export const IV_COMPATIBLE_REGION_IDS: ReadonlySet<string> = new Set([
  'neck',
  ...['upper_arm', 'elbow', 'forearm', 'wrist_hand'].flatMap((id) => [`${id}_l`, `${id}_r`]),
]);

/**
 * Key and label both end up in the reported injury; the icon is only shown in the list.
 */
export interface InjuryTypeOption {
  key: string;
  label: string;
  icon: string;
}

export const INJURY_TYPES: readonly InjuryTypeOption[] = [
  { key: 'laceration', label: 'Laceration', icon: '✂️' },
  { key: 'abrasion', label: 'Abrasion', icon: '🔴' },
  { key: 'contusion', label: 'Contusion / Bruise', icon: '🟣' },
  { key: 'puncture', label: 'Puncture', icon: '●' },
  { key: 'blister', label: 'Blister', icon: '⚪' },
  { key: 'burn', label: 'Burn', icon: '🔥' },
  { key: 'dislocation', label: 'Dislocation', icon: '⚡' },
  { key: 'fracture', label: 'Fracture (suspected)', icon: '🦴' },
  { key: 'avulsion', label: 'Avulsion', icon: '⛔' },
  { key: 'swelling', label: 'Swelling / Edema', icon: '🔶' },
  { key: 'rash', label: 'Rash / Skin Reaction', icon: '🔸' },
  { key: 'other', label: 'Other', icon: '❓' },
];

/** On the front view, the patient's left is on the viewer's right, so the shape is mirrored. */
export function shapeIn({ shape }: BodyRegion, side: BodySide): BodyShape {
  // The left shoulder is stored at x = 40 with a width of 28, so on the front it starts at 200 -
  // 40 - 28 = 132. Its id and labels stay those of the left.
  return side === 'anterior' ? mirrored(shape) : shape;
}

/**
 * Must remain a function declaration: `BODY_REGIONS` calls it through `bothOf` while the module
 * loads, before this line is reached, and a constant would not be ready yet.
 */
function mirrored(shape: BodyShape): BodyShape {
  // A rectangle is stored by its left edge, and its mirrored left edge comes from the old right
  // one, hence the width. Round shapes only move their center. Mirroring twice gives the original
  // place.
  return shape.type === 'rect'
    ? { ...shape, x: BODY_WIDTH - shape.x - shape.width }
    : { ...shape, cx: BODY_WIDTH - shape.cx };
}

export interface Bounds {
  x: number;
  y: number;
  width: number;
  height: number;
}

/**
 * The smallest upright box around a shape, in drawing units.
 */
export function boundsOf(shape: BodyShape): Bounds {
  // This is the shape itself and not a copy, so callers must not change the result.
  if (shape.type === 'rect') return shape;
  // A circle is treated as an ellipse with equal radii. The head, with center (100, 32) and radius
  // 24, gives x 76, y 8 and a size of 48 by 48.
  const [rx, ry] = shape.type === 'circle' ? [shape.r, shape.r] : [shape.rx, shape.ry];
  return { x: shape.cx - rx, y: shape.cy - ry, width: 2 * rx, height: 2 * ry };
}
