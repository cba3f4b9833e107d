import { beforeEach, describe, expect, it, test } from 'vitest';
import { drawPage } from '#/platform/testing/drawPage';
import { AnimationView } from './AnimationView';
import * as animations from './index';
import { findShape, measureHole, showFrame } from './testing/showFrame';

const { AIR_PUVRA_SCAN_QR_CODE, AIR_PUVRA_SCAN_QR_CODE_ERROR, ERROR_ANIMATION, getColorFilters } = animations;

// A hand lifts a yellow phone over the label of an air filter. The label is visible through a hole, the phone's viewfinder.
describe('the phone that scans a label', () => {
  /** Moments of the animation, as numbers of its frames. */
  const Frame = { first: 0, scanning: 180, afterScan: 285, last: 419.99 };
  const findPhone = () => findShape('rgb(255,227,85)')!; // the only yellow shape
  const MIDDLE_OF_LABEL = { x: 79, y: 73 };

  it('is upright during the scan', () => {
    showFrame(AIR_PUVRA_SCAN_QR_CODE, Frame.scanning);

    const UPRIGHT_WIDTH = 53; // a tilted phone takes up more
    expect(findPhone().getBoundingClientRect().width).toBeCloseTo(UPRIGHT_WIDTH, 0);
  });

  it('has the label in the middle of its viewfinder during the scan', () => {
    showFrame(AIR_PUVRA_SCAN_QR_CODE, Frame.scanning);

    const { left, right, top, bottom } = measureHole(findPhone(), MIDDLE_OF_LABEL);
    expect(right, 'half the width of the viewfinder').toBeGreaterThan(12); // it is drawn 31 pixels wide
    expect(Math.abs(right - left)).toBeLessThan(1);
    expect(Math.abs(bottom - top)).toBeLessThan(1);
  });

  it('closes its viewfinder after the scan', () => {
    showFrame(AIR_PUVRA_SCAN_QR_CODE, Frame.afterScan);

    const hole = measureHole(findPhone(), MIDDLE_OF_LABEL);
    expect(hole).toEqual({ left: 0, right: 0, top: 0, bottom: 0 });
  });

  it('ends where it started, because the animation repeats', () => {
    showFrame(AIR_PUVRA_SCAN_QR_CODE, Frame.first);
    const start = findPhone().getBoundingClientRect();

    showFrame(AIR_PUVRA_SCAN_QR_CODE, Frame.last);
    const end = findPhone().getBoundingClientRect();

    expect(Math.abs(end.x - start.x)).toBeLessThan(0.1);
    expect(Math.abs(end.y - start.y)).toBeLessThan(0.1);
  });
});

test('the red badge of a failed scan grows a little too large, then shrinks to its final size', () => {
  /** Returns the width of the badge in pixels, or 0 if the badge isn't visible. */
  const widthAt = (frame: number) => {
    showFrame(AIR_PUVRA_SCAN_QR_CODE_ERROR, frame);
    const badge = findShape('rgb(240,65,65)');
    return Math.round(badge?.getBoundingClientRect().width ?? 0);
  };

  const finalWidth = 45;
  const widths = { first: widthAt(0), largest: widthAt(25), settled: widthAt(30), last: widthAt(99) };
  expect(widths).toEqual({ first: 0, largest: 50, settled: finalWidth, last: finalWidth });
});

/** This animation shows a traffic cone on a disc. */
describe('the error animation', () => {
  const PINK = 'rgb(235, 23, 115)';
  const WHITE = 'rgb(255, 255, 255)';
  const TRANSPARENT = 'rgba(0, 0, 0, 0)';
  /** What some layers show, and their names in the drawing. */
  const Layer = { cone: 'plot base', disc: 'Calque de forme 5', background: 'Blanc uni 1', ground: 'ground' };

  beforeEach(() => {
    const colors = {
      error: '#eb1773', // pink
      cardSecondary: '#ffffff',
      background: 'transparent',
      // The animation uses none of the other colours.
      primary: '#000001',
      text: '#000002',
      backgroundSecondary: '#ececec',
      disabled: '#000003',
      button: { text: '#000004' },
    };
    drawPage(
      <AnimationView source={ERROR_ANIMATION} colorFilters={getColorFilters('ERROR_ANIMATION', colors)} />,
    );
  });

  it('has a cone in the theme’s colour for errors, on a disc in the colour of cards', async () => {
    await expect.poll(() => colorsOf(Layer.cone)).toEqual([PINK]);
    expect(colorsOf(Layer.disc)).toEqual([WHITE]);
  });

  it('lets a screen’s background picture shine through around the disc', async () => {
    await expect.poll(() => colorsOf(Layer.background)).toEqual([TRANSPARENT]);
    expect(colorsOf(Layer.ground)).toEqual([TRANSPARENT]);
  });

  /** Returns the different colours in which a layer is painted. */
  function colorsOf(layerName: string): string[] {
    const index = ERROR_ANIMATION.layers.findIndex(({ nm }) => nm === layerName);
    const shapes = document.querySelectorAll(`.root-layer-${index} :is(path, rect)[fill]`);
    return [...new Set(Array.from(shapes, (shape) => getComputedStyle(shape).fill))];
  }
});
