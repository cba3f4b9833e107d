/*
 * Builds small documents for an error, music, scanning a code and success. The error's colours
 * come from `paintedLayers`, looked up by layer name, while the others set theirs directly or
 * through `thing`. Layers are listed from top to bottom. The animated values end as they began, so
 * a document can repeat without a jump.
 */
import { EighthNotes, ScanQrCode } from 'lucide';
import svgpath from 'svgpath';
import { purifier } from '#/icons/drawing/deviceShapes';
import { OWN } from '#/icons/drawing/ownColors';
import { circle, ellipse, rect, toPathData } from '#/icons/drawing/paths';
import { animation, filled, type Layer, type Point, stroked, track } from './lottie';
import { product, thing } from './ownDevices';
import { paintedLayers } from './paintedLayers';

/**
 * Here `x`, `y` is the top left corner of the scaled icon, not its middle. At 74 with scale 2.5 a
 * 24 wide icon reaches 134, so it is centred on 104.
 */
const symbol = (nodes: Parameters<typeof toPathData>[0], x: number, y: number, scale: number) =>
  svgpath(toPathData(nodes)).scale(scale).translate(x, y).round(2).toString();

/**
 * A name without a colour filter falls back to the text colour without an error, so the layer
 * names below have to match the filters exactly.
 */
const errorPart = paintedLayers('ERROR_ANIMATION');
const CONE = 'M104 44L146 156H62Z';
/**
 * The cone jumps by 26, then by 8, and rests from frame 72. The full-size rectangle has to stay
 * last, because it is the background and would cover everything listed after it.
 */
export const ERROR_ANIMATION = animation('error', { frames: 180 }, [
  errorPart(
    'plot base',
    [filled(CONE), filled(rect(46, 154, 116, 12, 6)), stroked(`${CONE}M90 84h28M78 116h52`, { width: 4 })],
    {
      offset: track<Point>(
        [0, [0, 0]],
        [24, [0, -26]],
        [46, [0, 0]],
        [60, [0, -8]],
        [72, [0, 0]],
        [180, [0, 0]],
      ),
    },
  ),
  errorPart('Calque de forme 5', [filled(`${ellipse(44, 52, 26, 12)}${ellipse(168, 70, 22, 10)}`)], {
    offset: track<Point>([0, [0, 0]], [90, [10, 0]], [180, [0, 0]]),
  }),
  errorPart('ground', [filled(ellipse(104, 168, 96, 14))]),
  errorPart('Blanc uni 1', [filled(rect(0, 0, 208, 208))]),
]);

export const MUSIC_SYNC_NOTE = animation('note', { width: 27, frames: 96 }, [
  {
    nm: 'Property 1=Music Sync',
    color: '#201E33',
    pieces: [stroked(symbol(EighthNotes, 2.5, 2, 0.9), { width: 2 })],
    motion: { offset: track<Point>([0, [0, 0]], [24, [-1, -2]], [48, [0, 0]], [72, [1, -2]], [96, [0, 0]]) },
  },
]);

/**
 * Draws the ball with three spots; the caller decides only how the spots move or whether they
 * show. They are a layer of their own above the ball, so that it stays still.
 */
const disco = (nm: string, spots: Layer['motion']) =>
  animation(nm, { width: 32, frames: 120 }, [
    {
      nm: 'spots',
      color: OWN.sun,
      pieces: [
        filled(
          [
            [11, 14],
            [17, 19],
            [21, 13],
          ]
            .map(([x, y]) => circle(x!, y!, 1.6))
            .join(''),
        ),
      ],
      motion: spots,
    },
    thing('ball', [
      stroked(`${circle(16, 17, 10)}M16 7V2M6 17h20M8 11.5h16M8 22.5h16`, { width: 1.5 }),
      filled(circle(16, 17, 10), { color: OWN.paper }),
    ]),
  ]);
/**
 * Even at the far left the outermost spot reaches only about 9.2 from the centre, inside the
 * ball's radius of 10.
 */
export const MUSIC_SYNC_DISCO_ACTIVE = disco('disco', {
  offset: track<Point>([0, [-2, 0]], [60, [2, 2]], [120, [-2, 0]]),
});
/**
 * Hides the spots but keeps their layer, so both documents have the same structure.
 */
export const MUSIC_SYNC_DISCO_INACTIVE = disco('disco at rest', { opacity: 0 });

/**
 * The closed silhouette, used for the fill. The outline in `drum` adds the front edge of the lid
 * and three slats to it.
 */
const DRUM = 'M64 62c0-11 18-18 40-18s40 7 40 18v84c0 11-18 18-40 18s-40-7-40-18Z';
const drum = [
  stroked(`${DRUM}M64 62c0 11 18 18 40 18s40-7 40-18M84 104v40M104 108v40M124 104v40`, { width: 4 }),
  filled(DRUM, { color: OWN.paper }),
];

/**
 * The beam travels from height 70 to 136 and back. The code lies between 72 and 132, so the beam
 * passes over all of it.
 */
export const AIR_PUVRA_SCAN_QR_CODE = animation('scan', { frames: 150 }, [
  {
    nm: 'beam',
    color: OWN.blue,
    pieces: [stroked('M72 70h64', { width: 5 })],
    motion: { offset: track<Point>([0, [0, 0]], [75, [0, 66]], [150, [0, 0]]) },
  },
  thing('phone', [
    stroked(symbol(ScanQrCode, 74, 72, 2.5), { width: 4 }),
    stroked(rect(56, 20, 96, 168, 14), { width: 4 }),
    filled(rect(56, 20, 96, 168, 14), { color: OWN.paper }),
  ]),
]);

/**
 * The cross has the colour of paper and shows only against the red badge, so it has to be listed
 * first. Both are centred on 146, 152.
 */
export const AIR_PUVRA_SCAN_QR_CODE_ERROR = animation('scan failed', { frames: 150 }, [
  thing('cross', [stroked('M136 142l20 20M156 142l-20 20', { width: 7, color: OWN.paper })]),
  { nm: 'badge', color: OWN.red, pieces: [filled(circle(146, 152, 26))] },
  thing('filter', drum, { pivot: [104, 104], turn: track([0, 0], [12, -4], [24, 4], [36, 0], [150, 0]) }),
]);

/**
 * The purifier's square of 160 around 104, 114 starts at height 34, which leaves the ray above it,
 * from 22 to 8, clear. The rays never vanish fully: they rise from 10 percent and fall back to it.
 */
export const AIR_PUVRA_SUCCESS = animation('success', { frames: 150 }, [
  {
    nm: 'joy',
    color: OWN.sun,
    pieces: [stroked('M104 22V8M152 40l10-10M56 40L46 30M172 88h14M36 88H22', { width: 6 })],
    motion: { opacity: track([0, 10], [40, 100], [100, 100], [150, 10]) },
  },
  thing('purifier', product(purifier(), rect(9, 4, 22, 32, 5), [104, 114], 160)),
]);
