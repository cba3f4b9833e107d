import lottie, { type AnimationItem } from 'lottie-web/build/player/lottie_light';
import { afterEach, expect, test, vi } from 'vitest';
import { drawPage } from '#/platform/testing/drawPage';
import { AnimationView } from './AnimationView';
import * as animations from './index';

let playing: AnimationItem | undefined;
afterEach(() => playing?.destroy());

/** Shows one frame at the document's own size. Returns a function that measures all parts with a certain fill. */
function showFrame(source: animations.LottieDocument, frame: number) {
  document.body.innerHTML = `<div style="position:fixed;left:0;top:0;width:${source.w}px;height:${source.h}px"></div>`;
  playing = lottie.loadAnimation({
    container: document.body.firstElementChild!,
    renderer: 'svg',
    autoplay: false,
    animationData: structuredClone(source),
  });
  playing.goToAndStop(frame, true);
  return (fill: string) =>
    Array.from(document.querySelectorAll(`svg path[fill="${fill}"]`), (path) => {
      const { x, y, width, height } = path.getBoundingClientRect();
      return { middle: [x + width / 2, y + height / 2], width, height };
    }).filter(({ width }) => width > 0);
}

test('the phone moves its viewfinder over the label, closes it and moves back', () => {
  const { AIR_PUVRA_SCAN_QR_CODE: scan } = animations;
  const yellow = 'rgb(255,227,85)';
  const face = () => document.querySelector(`svg path[fill="${yellow}"]`)!;
  showFrame(scan, 180);
  const box = face().getBoundingClientRect();
  const isYellow = (x: number, y: number) => document.elementsFromPoint(x, y).includes(face());
  // The distance from the label's middle to the phone. It is the same on both sides if the viewfinder is centred.
  const distanceToPhone = (dx: number, dy: number) => {
    let at = 0;
    while (at < 40 && !isYellow(79 + dx * at, 73 + dy * at)) at += 0.25;
    return at;
  };
  expect(box.width).toBeCloseTo(53, 0);
  expect(Math.abs(distanceToPhone(1, 0) - distanceToPhone(-1, 0))).toBeLessThan(1);
  expect(Math.abs(distanceToPhone(0, 1) - distanceToPhone(0, -1))).toBeLessThan(1);
  expect(distanceToPhone(1, 0)).toBeGreaterThan(12);

  showFrame(scan, 285);
  expect(distanceToPhone(1, 0)).toBe(0);

  const [first, last] = [0, 419.99].map((frame) => showFrame(scan, frame)(yellow)[0]!.middle);
  expect(Math.hypot(first![0]! - last![0]!, first![1]! - last![1]!)).toBeLessThan(0.1);
});

test('the badge of a failed scan grows beyond its final size, then settles', () => {
  const widthAt = (frame: number) =>
    showFrame(animations.AIR_PUVRA_SCAN_QR_CODE_ERROR, frame)('rgb(240,65,65)')[0]?.width ?? 0;
  expect([0, 25, 30, 99].map((frame) => Math.round(widthAt(frame)))).toEqual([0, 50, 45, 45]);
});

test('the error animation uses the colours of the theme, and is transparent around its disc', async () => {
  const { ERROR_ANIMATION, getColorFilters } = animations;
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
  const fillsOf = (nm: string) => {
    const index = ERROR_ANIMATION.layers.findIndex((layer) => layer.nm === nm);
    const parts = document.querySelectorAll(`.root-layer-${index} :is(path, rect)[fill]`);
    return [...new Set(Array.from(parts, (part) => getComputedStyle(part).fill))];
  };
  await vi.waitFor(() => expect(fillsOf('plot base')).toEqual(['rgb(235, 23, 115)']));
  expect(fillsOf('Calque de forme 5')).toEqual(['rgb(255, 255, 255)']);
  for (const around of ['Blanc uni 1', 'ground'])
    expect(fillsOf(around), around).toEqual(['rgba(0, 0, 0, 0)']);
});
