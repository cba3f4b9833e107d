/*
 * Turns the colours of a theme into filters that recolour the root layers of a Lottie document. A
 * constant table assigns layer names to colour roles for each animation. A lookup takes the set of
 * one animation and replaces each role with the caller's colour, giving one filter per layer name.
 * A second way needs no table: it reads the names from the document itself and gives them all the
 * same colour. Nothing here changes a document or keeps state, so a new theme needs new filters.
 */
import type { ColorFilter, LottieDocument } from './AnimationSource';

export interface FilterColors {
  primary: string;
  text: string;
  /** Transparent if the screen has a background picture. */
  background: string;
  /** Never transparent, because it fills shapes that have to cover other parts of a drawing. */
  backgroundSecondary: string;
  cardSecondary: string;
  disabled: string;
  error: string;
  button: { text: string };
}

/**
 * `button` holds an object and not a colour, so the path 'button.text' stands in for it. Another
 * nested colour would need its own case in `getColorFilters`.
 */
type ColorRole = Exclude<keyof FilterColors, 'button'> | 'button.text';
type FilterSet = Partial<Record<ColorRole, readonly string[]>>;

const DOTS_AND_LINES = [
  'Dot4_Stroke Outlines',
  'Dot2_Stroke Outlines',
  'Dot1_Stroke Outlines',
  'Line1 Outlines',
  'Line2 Outlines',
  'Line3 Outlines',
  'Line4 Outlines',
  'Line5 Outlines',
];
/**
 * Kept apart from the strokes because the fills get `backgroundSecondary`, while the strokes get
 * `primary`.
 */
const DOT_FILLS = ['Dot4_Fill Outlines', 'Dot2_Fill Outlines', 'Dot1_Fill Outlines'];
const HAND_STROKES = [
  'Lampe_Stroke Outlines',
  'Hand_Right_Daumen_Stroke Outlines',
  'Hand_Right_Stroke Outlines',
  'Hand_Left_Daumen_Stroke Outlines',
  'Hand_Left_Stroke Outlines',
];
/**
 * The fourth fill is listed in the sets themselves, because its name differs in case:
 * `Hand_Left_fill` in ENJOY, `Hand_Left_Fill` in COMPLETED.
 */
const HAND_FILLS = [
  'Hand_Right_Daumen_Fill Outlines',
  'Hand_Right_Fill Outlines',
  'Hand_Left_Daumen_Fill Outlines',
];

/** The root layers that are painted in each theme colour, by their exact names in the Lottie documents. */
const FILTER_SETS = {
  SEARCH: {
    primary: [
      'Dot1 Outlines',
      'Dot2 Outlines',
      'Dot3 Outlines',
      'Dot4 Outlines',
      'Lupe_Shade Outlines',
      'Lupe_Handle Outlines',
    ],
    text: ['Lupe Outlines'],
  },
  NO_DEVICE: {
    primary: [
      'Cross Outlines',
      'Cross Outlines 2',
      'Cross Outlines 3',
      'Cross Outlines 4',
      'Cross Outlines 5',
      'Cross Outlines 6',
      'Cross Outlines 7',
      'Cross Outlines 8',
      'Lupe_Handle Outlines',
      'Lupe_Shadow Outlines',
    ],
    text: ['Lupe Outlines'],
  },
  CONNECT: {
    primary: [...DOTS_AND_LINES, 'Bulb_Pink Outlines', 'Device_Control Outlines'],
    backgroundSecondary: DOT_FILLS,
    text: [
      'Lightwire Outlines',
      'Gewinde1 Outlines',
      'Gewinde2 Outlines',
      'Gewinde3 Outlines',
      'Reflex Outlines',
      'Clicks Outlines',
      'Content Outlines',
      'Device_Stroke Outlines',
    ],
    cardSecondary: ['Device_Fill Outlines'],
  },
  CONNECT_VACUUM: {
    primary: ['Vacuum_Primary', 'Propeler', ...DOTS_AND_LINES, 'Device_Control Outlines'],
    text: ['Vacuum_Stroke', 'Content Outlines', 'Device_Stroke Outlines'],
    disabled: ['Vacuum_Gray'],
    backgroundSecondary: DOT_FILLS,
    cardSecondary: ['Device_Fill Outlines'],
  },
  ENJOY: {
    text: [...HAND_STROKES, 'Content Outlines', 'Wifi Outlines', 'Device_Stroke Outlines'],
    primary: ['Lampe Outlines', 'Device_Control Outlines', 'Click Outlines'],
    backgroundSecondary: [...HAND_FILLS, 'Hand_Left_fill Outlines'],
    cardSecondary: ['Device_Fill Outlines'],
  },
  COMPLETED: {
    text: [...HAND_STROKES, 'Content Outlines', 'Device_Stroke Outlines'],
    primary: ['Lampe_Fill Outlines', 'Wifi Outlines', 'Device_Control Outlines', 'Click Outlines'],
    backgroundSecondary: [...HAND_FILLS, 'Hand_Left_Fill Outlines'],
    cardSecondary: ['Device_Fill Outlines'],
  },
  HOME: {
    text: [
      'Fenster1 Outlines',
      'Fenster2 Outlines',
      'Door Outlines',
      'Haus_Rahmen 2 Outlines',
      'Wifi Outlines',
      'Cloud_Stroke Outlines',
      'Schornstein Outlines',
    ],
    primary: ['Stick Outlines', 'Haus_Fläche Outlines', 'Haus_Fläche 2 Outlines', 'Base Outlines'],
    'button.text': ['Haus_Rahmen Outlines'],
    cardSecondary: ['Cloud_Fill Outlines'],
  },
  SWITCH: {
    text: [
      'Hand_Front_Stroke Outlines',
      'Finger2_Back_Stroke Outlines',
      'Finger1_Back_Stroke Outlines',
      'Click_Strokes Outlines',
      'Click_Strokes Outlines 2',
      'Schalter Outlines',
    ],
    backgroundSecondary: [
      'Hand_Front_Fill Outlines',
      'Shadow_Finger Outlines',
      'Finger2_Back_Fill Outlines',
      'Finger1_Back_Fill Outlines',
    ],
    primary: ['Schalter_Background Outlines'],
  },
  MAP: {
    primary: ['Geo Outlines', 'Karte_Background Outlines', 'Track Outlines'],
    text: ['Karte Outlines'],
  },
  ERROR_ANIMATION: {
    background: ['Blanc uni 1', 'ground'],
    cardSecondary: ['Calque de forme 5'],
    error: ['plot base'],
  },
} satisfies Record<string, FilterSet>;

/**
 * The table uses `satisfies`, so this stays a union of its exact keys. With a type annotation, it
 * would widen to any string.
 */
export type FilteredAnimation = keyof typeof FILTER_SETS;

/** For `MAINTANANCE`, pass 'ENJOY'. */
export function getColorFilters(animation: FilteredAnimation, colors: FilterColors): ColorFilter[] {
  const set: FilterSet = FILTER_SETS[animation];
  // `Object.entries` returns the roles as plain strings, hence the cast below. It holds because
  // `satisfies` rejects unknown roles in the table.
  return Object.entries(set).flatMap(([role, keypaths]) => {
    // For HOME, 'Haus_Rahmen Outlines' gets `colors.button.text`, and 'Door Outlines' gets
    // `colors.text`.
    const color =
      role === 'button.text' ? colors.button.text : colors[role as keyof Omit<FilterColors, 'button'>];
    return keypaths.map((keypath) => ({ keypath, color }));
  });
}

/**
 * Covers only root layers, since a filter also paints everything inside its layer. Layers without
 * a name are skipped, because a filter couldn't find them. Names that occur twice give two equal
 * filters.
 */
export function getSingleColorFilters(document: LottieDocument, color: string): ColorFilter[] {
  return document.layers.flatMap(({ nm }) => (nm === undefined ? [] : [{ keypath: nm, color }]));
}

/**
 * Narrows a plain string so that it can be passed to `getColorFilters`. `Object.hasOwn` ignores
 * inherited keys: 'toString' gives false, whereas the `in` operator would give true. 'MAINTANANCE'
 * also gives false, as it has no set of its own.
 */
export const hasColorFilters = (animation: string): animation is FilteredAnimation =>
  Object.hasOwn(FILTER_SETS, animation);
