/*
 * Assembles two 180-frame loops, `ENJOY` and `COMPLETED`, from one shared stack of layers.
 * `holding` gets the colour set, the two layer names that differ and the pieces on the screen, and
 * adds the hands, phone, lamp and waves itself. Its tracks share one clock: the tap lands around
 * frame 40, then the waves and the lamp light up from frame 50. `holding` reads the constant
 * `wifi` when it is called, so `wifi` must stay above both exports.
 */
import svgpath from 'svgpath';
import { circle, rect } from '#/icons/drawing/paths';
import type { FilteredAnimation } from './colorFilters';
import { animation, type Layer } from './lottie/animation';
import { filled, stroked } from './lottie/shapes';
import { track } from './lottie/tracks';
import { createThemedLayers } from './themedLayers';

/**
 * Flips x about the middle of the 208-wide canvas: the scale turns 26 into -26, then the shift
 * makes it 182. y stays the same.
 */
const mirrored = (d: string) => svgpath(d).scale(-1, 1).translate(208, 0).round(2).toString();

/**
 * Starts and ends at y = 212, below the 208-high canvas, so the closing bottom edge stays out of
 * view.
 */
const LEFT_HAND = 'M26 212V182C26 160 40 142 56 130L86 106V190C86 198 82 206 80 212Z';
/** The path is open where the thumb joins the hand. */
const LEFT_THUMB = 'M44 172C50 152 66 139 86 132C96 129 101 140 93 145C80 153 73 166 66 188';
const RIGHT_HAND = mirrored(LEFT_HAND);
const RIGHT_THUMB = mirrored(LEFT_THUMB);

const PHONE = rect(70, 72, 68, 118, 11);
const LAMP = 'M52 18a20 20 0 0 1 12 36c-3 3-4 5-4 9H44c0-4-1-6-4-9a20 20 0 0 1 12-36Z';

interface Names {
  lamp: string;
  leftHandFill: string;
}

/**
 * `control` shrinks with the tap about (104, 114), while `content` stands still.
 */
interface Screen {
  control: Layer['pieces'];
  content: Layer['pieces'];
}

/** Two hands hold a phone. A tap on it switches the lamp on. */
function holding(set: FilteredAnimation, names: Names, screen: Screen): Layer[] {
  const part = createThemedLayers(set);
  const line = { width: 4 };
  // In percent. The dip to 82 falls on frame 40, where the right thumb reaches -6 degrees, so move
  // both together.
  const tap = track([0, 100], [30, 100], [40, 82], [52, 100], [180, 100]);
  // Earlier layers cover later ones: thumbs above the phone, the phone above the hands, each line
  // above its own fill.
  return [
    part('Hand_Left_Daumen_Stroke Outlines', [stroked(LEFT_THUMB, line)]),
    part('Hand_Left_Daumen_Fill Outlines', [filled(LEFT_THUMB)]),
    part('Hand_Right_Daumen_Stroke Outlines', [stroked(RIGHT_THUMB, line)], {
      pivot: [150, 172],
      rotation: track([0, 0], [30, 8], [40, -6], [56, 0], [180, 0]),
    }),
    part('Hand_Right_Daumen_Fill Outlines', [filled(RIGHT_THUMB)], {
      pivot: [150, 172],
      rotation: track([0, 0], [30, 8], [40, -6], [56, 0], [180, 0]),
    }),
    part('Click Outlines', [stroked('M104 94V86M124 102l6-6M84 102l-6-6', line)], {
      opacity: track([0, 0], [38, 0], [46, 100], [70, 0], [180, 0]),
    }),
    part('Device_Control Outlines', screen.control, { pivot: [104, 114], scale: tap }),
    part('Content Outlines', screen.content),
    part('Device_Stroke Outlines', [stroked(PHONE, line)]),
    part('Device_Fill Outlines', [filled(PHONE)]),
    part('Hand_Left_Stroke Outlines', [stroked(LEFT_HAND, line)]),
    part(names.leftHandFill, [filled(LEFT_HAND)]),
    part('Hand_Right_Stroke Outlines', [stroked(RIGHT_HAND, line)]),
    part('Hand_Right_Fill Outlines', [filled(RIGHT_HAND)]),
    part('Wifi Outlines', wifi),
    part('Lampe_Stroke Outlines', [stroked(`${LAMP}M45 70h14M48 77h8`, line)]),
    part(names.lamp, [filled(LAMP)], { opacity: track([0, 15], [50, 15], [66, 100], [150, 100], [180, 15]) }),
  ];
}

/**
 * The first path is only 0.1 long and shows as a dot because of the round line ends.
 */
const WAVES = [
  'M156 66v.1',
  'M146 56a14 14 0 0 1 20 0',
  'M137 46a27 27 0 0 1 38 0',
  'M128 36a40 40 0 0 1 56 0',
];
const wifi = WAVES.map((wave, index) => {
  // Lights the waves from the inside out: the dot fades in over frames 50 to 62, the last arc over
  // 80 to 92.
  const start = 50 + index * 10;
  return stroked(wave, {
    width: index ? 5 : 8,
    opacity: track([0, 25], [start, 25], [start + 12, 100], [160, 100], [180, 25]),
  });
});

export const ENJOY = animation(
  'enjoy',
  { frames: 180 },
  holding(
    'ENJOY',
    { lamp: 'Lampe Outlines', leftHandFill: 'Hand_Left_fill Outlines' },
    {
      control: [filled(circle(104, 114, 12))],
      content: [stroked('M90 146h28M94 158h20M98 80h12', { width: 4 })],
    },
  ),
);

/** Two hands hold a phone that shows a tick. */
export const COMPLETED = animation(
  'completed',
  { frames: 180 },
  holding(
    'COMPLETED',
    { lamp: 'Lampe_Fill Outlines', leftHandFill: 'Hand_Left_Fill Outlines' },
    {
      control: [
        stroked(circle(104, 116, 19), { width: 5, drawn: track([0, 0], [10, 0], [50, 100], [180, 100]) }),
      ],
      content: [
        stroked('M95 117l7 7 12-14', { width: 5, drawn: track([0, 0], [46, 0], [66, 100], [180, 100]) }),
        stroked('M98 80h12M90 154h28', { width: 4 }),
      ],
    },
  ),
);
