import lottie, { type AnimationItem } from 'lottie-web/build/player/lottie_light';
import { afterEach, describe, expect, it, test } from 'vitest';
import { drawPage } from '#/platform/testing/drawPage';
import { AnimationView } from './AnimationView';
import * as animations from './index';

const { AIR_PUVRA_SCAN_QR_CODE, AIR_PUVRA_SCAN_QR_CODE_ERROR, ERROR_ANIMATION, getColorFilters } = animations;

describe('the phone that scans a filter’s label', () => {
  // Important frames of the animation.
  const OVER_LABEL = 180;
  const CLOSED = 285;
  const LAST = 419.99;
  /** The middle of the label, in pixels. */
  const label = { x: 79, y: 73 };
  const phone = () => findShapes('rgb(255,227,85)')[0]!;

  it('centres its viewfinder over the label', () => {
    showFrame(AIR_PUVRA_SCAN_QR_CODE, OVER_LABEL);

    const frame = measureViewfinder();
    expect(phone().getBoundingClientRect().width).toBeCloseTo(53, 0);
    expect(frame.right).toBeGreaterThan(12);
    expect(Math.abs(frame.right - frame.left)).toBeLessThan(1);
    expect(Math.abs(frame.bottom - frame.top)).toBeLessThan(1);
  });

  it('closes its viewfinder after the scan', () => {
    showFrame(AIR_PUVRA_SCAN_QR_CODE, CLOSED);

    expect(measureViewfinder()).toEqual({ left: 0, right: 0, top: 0, bottom: 0 });
  });

  it('ends where it started, because the animation repeats', () => {
    showFrame(AIR_PUVRA_SCAN_QR_CODE, 0);
    const first = phone().getBoundingClientRect();
    showFrame(AIR_PUVRA_SCAN_QR_CODE, LAST);
    const last = phone().getBoundingClientRect();

    expect(Math.abs(last.x - first.x)).toBeLessThan(0.1);
    expect(Math.abs(last.y - first.y)).toBeLessThan(0.1);
  });

  /** Returns how far the opening of the phone reaches from the middle of the label. */
  function measureViewfinder() {
    const isPhoneAt = (x: number, y: number) => document.elementsFromPoint(x, y).includes(phone());
    const measure = (directionX: number, directionY: number) => {
      let distance = 0;
      while (distance < 40 && !isPhoneAt(label.x + directionX * distance, label.y + directionY * distance)) {
        distance += 0.25;
      }
      return distance;
    };
    return { left: measure(-1, 0), right: measure(1, 0), top: measure(0, -1), bottom: measure(0, 1) };
  }
});

test('the badge of a failed scan grows beyond its final size, and then settles', () => {
  const widthAt = (frame: number) => {
    showFrame(AIR_PUVRA_SCAN_QR_CODE_ERROR, frame);
    const [badge] = findShapes('rgb(240,65,65)');
    return Math.round(badge?.getBoundingClientRect().width ?? 0);
  };

  expect(widthAt(0)).toBe(0);
  expect(widthAt(25)).toBe(50);
  expect(widthAt(30)).toBe(45);
  expect(widthAt(99)).toBe(45);
});

test('the error animation has the colours of the theme, and is transparent around its disc', async () => {
  const colors = {
    primary: '#000001',
    text: '#000002',
    background: 'transparent',
    backgroundSecondary: '#ececec',
    cardSecondary: '#ffffff',
    disabled: '#000003',
    error: '#eb1773',
    button: { text: '#000004' },
  };
  drawPage(
    <AnimationView source={ERROR_ANIMATION} colorFilters={getColorFilters('ERROR_ANIMATION', colors)} />,
  );

  const colorsOf = (layerName: string) => {
    const index = ERROR_ANIMATION.layers.findIndex(({ nm }) => nm === layerName);
    const shapes = document.querySelectorAll(`.root-layer-${index} :is(path, rect)[fill]`);
    return [...new Set(Array.from(shapes, (shape) => getComputedStyle(shape).fill))];
  };
  const TRANSPARENT = 'rgba(0, 0, 0, 0)';
  await expect.poll(() => colorsOf('plot base')).toEqual(['rgb(235, 23, 115)']);
  expect(colorsOf('Calque de forme 5')).toEqual(['rgb(255, 255, 255)']); // the disc
  expect(colorsOf('Blanc uni 1')).toEqual([TRANSPARENT]);
  expect(colorsOf('ground')).toEqual([TRANSPARENT]);
});

let player: AnimationItem | undefined;
afterEach(() => player?.destroy());

/** Shows one frame of an animation at its original size. */
function showFrame(source: animations.LottieDocument, frame: number) {
  const container = document.createElement('div');
  container.style.cssText = `position: fixed; left: 0; top: 0; width: ${source.w}px; height: ${source.h}px`;
  document.body.replaceChildren(container);
  player = lottie.loadAnimation({
    container,
    renderer: 'svg',
    autoplay: false,
    animationData: structuredClone(source),
  });
  player.goToAndStop(frame, true);
}

/** Returns all shapes with this colour that are large enough to be seen. */
const findShapes = (fill: string) =>
  Array.from(document.querySelectorAll(`svg path[fill="${fill}"]`)).filter(
    (shape) => shape.getBoundingClientRect().width > 0,
  );
