import svgpath from 'svgpath';
import { rect } from '#/icons/drawing/paths';
import { composition } from './lottie/animation';
import { type LayerDraft, scene, shapes, solid } from './lottie/layers';
import { box, type Color, disc, filled, stroked } from './lottie/shapes';
import { type Motion, type Point, track } from './lottie/tracks';

/** The usual 29.97 frames per second, with the rounding error of design tools. */
const RATE = 29.9700012207031;
const CANVAS: Point = [1080, 1080];
const GREY: Color = '#E6E6E6FF';

const fill = (ind: number, outline: Parameters<typeof filled>[0], color: Color, nm = `shape ${ind}`) =>
  shapes(ind, [filled(outline, { color, fillRule: 'nonzero' })], { nm });

const line = (ind: number, d: string, width: number) =>
  shapes(ind, [stroked(d, { color: '#D9D7D7FF', width, ends: 'plain' })], { nm: `shape ${ind}` });

/** An upright trapezoid. `narrow` is its width at the top, `wide` its width at the bottom. */
const slope = (top: number, narrow: number, bottom: number, wide: number) =>
  `M${540 - narrow / 2} ${top}h${narrow}L${540 + wide / 2} ${bottom}h${-wide}Z`;

const BUSH =
  'M758 794.5C752 792 749.5 787 749.5 781C749.5 774 753 769 758 767C755 756 763 745 774 745C777 728 788 716 801 716C813 716 822 726 821 740C830 744 834 753 831 763C835 767 837 773 837 779C837 787 833 792 827 794.5Z';
const LEFT_BUSH = svgpath(BUSH).translate(-472, 0).toString();

const BLADE_ROOT: Point = [263, -98];
/** Each corner's distance from the root along the blade's axis, and the corner's offset from that axis. */
const BLADE = (
  [
    [-4, -4],
    [46, -10],
    [206, 0],
    [46, 6],
    [-4, 5],
  ] as const
)
  .map(([along, aside]) => {
    const lean = (32 * Math.PI) / 180;
    const x = BLADE_ROOT[0] + along * Math.cos(lean) - aside * Math.sin(lean);
    const y = BLADE_ROOT[1] + along * Math.sin(lean) + aside * Math.cos(lean);
    return `${x.toFixed(2)} ${y.toFixed(2)}`;
  })
  .join('L');

const blade = (ind: number, rotation: number) =>
  shapes(ind, [filled(`M${BLADE}Z`, { color: GREY, fillRule: 'nonzero' })], {
    nm: `blade ${ind}`,
    motion: { pivot: BLADE_ROOT, at: [803, 442], rotation },
  });

const bar = (ind: number, length: number, x: number) =>
  fill(ind, box([x, 795.5], [length, 6.34], 3.17), '#22253CFF');

const HUB: Point = [800, 440];

const scenes: Record<string, LayerDraft[]> = {
  // The cloud
  comp_0: [
    fill(1, disc([518, 301], 54), GREY),
    fill(2, disc([544.675, 315.475], 24.8), GREY),
    fill(3, disc([485.5, 313.5], 31), GREY),
    fill(4, box([514, 324], [100, 20], 20), GREY),
  ],
  // The wind turbine
  comp_1: [
    scene(1, 'comp_2', CANVAS, {
      nm: 'rotor',
      motion: { pivot: HUB, rotation: track([1, 0], [300, 1440]) },
    }),
    fill(2, 'M797 445h7.75L828 791L782 792Z', GREY),
  ],
  comp_2: [blade(1, -239.6), blade(2, -122.747), blade(3, 0), fill(4, disc([800.5, 439.5], 27), GREY)],
  // The traffic cone
  comp_3: [
    fill(1, slope(317, 26, 458, 106), '#E66045FF'),
    fill(2, slope(484, 117, 520, 140), '#E66045FF'),
    fill(3, box([539.75, 606.25], [256.5, 28.5]), '#C3523BFF', 'Calque de forme 5'),
    fill(4, slope(543, 154, 600.5, 186), '#E66045FF'),
  ],
  // The tree
  comp_4: [
    line(1, 'M368.5 460.5L387.5 495', 7),
    line(2, 'M385.5 516.5L402.5 491.5', 7),
    line(3, 'M386 796V444', 10),
    fill(4, box([384, 475], [96, 222], 62), '#F2F2F2FF'),
  ],
  // The ground line with its gaps
  comp_5: [bar(1, 390.6, 515), bar(2, 46, 817), bar(3, 52.5, 752), bar(4, 60.2, 270)],
};

/** Moves a cloud to one side. The cloud fades in at the start and out at the end. */
const drift = (from: Point, to: Point, scale = 100): Motion => ({
  pivot: [514, 308],
  at: track([0, from], [299, to]),
  scale,
  opacity: track([0, 0], [51, 100], [234, 100], [299, 0]),
});

/** Hops, then wobbles until it stands still. */
const HOP: Motion = {
  pivot: [540, 616],
  at: track<Point>(
    [0, [540, 792]],
    [7.368, [540, 776]],
    [14.736, [540, 780]],
    [22.264, [540, 784]],
    [29.633, [540, 788]],
    [37, [540, 796]],
  ),
  rotation: track([0, 0], [7.368, 6], [14.736, -5], [22.264, 4], [29.633, -2], [37, 0]),
};

const foot = (pivot: Point, at: Point, scale: number): Motion => ({ pivot, at, scale });

/** A traffic cone in a landscape. `DeviceErrorModal` sets the colours of the background, the disc and the cone. */
export const ERROR_ANIMATION = composition(
  {
    v: '5.8.1',
    nm: 'Composition 1',
    rate: RATE,
    frames: 301.000012259981,
    until: 630.000025660426,
    width: CANVAS[0],
    scenes,
    sceneFields: { fr: RATE },
  },
  [
    scene(1, 'comp_0', CANVAS, { nm: 'large cloud', motion: drift([704, 380], [484, 380]) }),
    fill(2, BUSH, '#D4D2D2FF', 'right bush'),
    scene(3, 'comp_1', CANVAS, { nm: 'large turbine', motion: foot([804, 796], [804, 796], 100) }),
    scene(4, 'comp_3', CANVAS, { nm: 'plot base', motion: HOP }),
    scene(5, 'comp_1', CANVAS, { nm: 'small turbine', motion: foot([804, 796], [670, 796], 63) }),
    scene(6, 'comp_4', CANVAS, { nm: 'small tree', motion: foot([384, 790], [280, 790], 82) }),
    scene(7, 'comp_4', CANVAS, { nm: 'large tree', motion: { pivot: [540, 540] } }),
    fill(8, LEFT_BUSH, GREY, 'left bush'),
    scene(9, 'comp_5', CANVAS, { nm: 'ground' }),
    scene(10, 'comp_0', CANVAS, { nm: 'small cloud', motion: drift([193, 606], [532, 606], 60) }),
    shapes(11, [filled(rect(144, 164, 784, 628), { color: '#E8E8E8FF', fillRule: 'nonzero' })], {
      nm: 'cut',
      matte: 'source',
    }),
    shapes(12, [filled(disc([548, 576], 728), { color: '#F9F9F9FF', fillRule: 'nonzero' })], {
      nm: 'Calque de forme 5',
      matte: 'shown',
    }),
    solid(14, '#ffffff', CANVAS, { nm: 'Blanc uni 1' }),
  ],
);
