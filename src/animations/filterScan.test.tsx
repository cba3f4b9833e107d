import lottie from 'lottie-web/build/player/lottie_light';
import { describe, expect, it, onTestFinished } from 'vitest';
import { AIR_PUVRA_SCAN_QR_CODE, AIR_PUVRA_SCAN_QR_CODE_ERROR, type LottieDocument } from './index';

// An animation shows users how to scan the label of an air filter: a hand lifts a phone over the label, which is visible
// through a hole in the phone, the viewfinder.
describe('the drawn phone', () => {
  const LABEL = { x: 79, y: 73 }; // it never moves; if you change the drawing, adapt this place
  // The moments of the animation, in seconds.
  const START = 0;
  const DURING_SCAN = 1.8; // the phone has arrived over the label
  const AFTER_SCAN = 2.8; // the viewfinder has closed, and the phone is still in its place
  const END = 4.2;

  const showPhone = (seconds: number) => {
    const phone = showShape(AIR_PUVRA_SCAN_QR_CODE, { seconds, color: 'rgb(255,227,85)' });
    if (!phone) throw new Error('The phone is invisible, or it is no longer drawn in this yellow');
    return phone;
  };

  it('is upright during the scan', () => {
    const { a, b } = showPhone(DURING_SCAN).getScreenCTM()!;

    const angle = Math.atan2(b, a);
    expect(angle).toBeCloseTo(0, 4);
  });

  // From the middle of the label, the label reaches 10 pixels, and the viewfinder about 16.
  it.each([
    ['leaves the whole label visible', { distance: 13, isPhone: false }],
    ['is close around the label', { distance: 18, isPhone: true }],
  ])('%s during the scan', (_, { distance, isPhone }) => {
    const phone = showPhone(DURING_SCAN);
    const isPhoneAt = (x: number, y: number) => document.elementsFromPoint(x, y).includes(phone);

    expect({
      left: isPhoneAt(LABEL.x - distance, LABEL.y),
      right: isPhoneAt(LABEL.x + distance, LABEL.y),
      above: isPhoneAt(LABEL.x, LABEL.y - distance),
      below: isPhoneAt(LABEL.x, LABEL.y + distance),
    }).toEqual({ left: isPhone, right: isPhone, above: isPhone, below: isPhone });
  });

  it('covers the label after the scan, because the viewfinder closes', () => {
    const phone = showPhone(AFTER_SCAN);

    expect(document.elementsFromPoint(LABEL.x, LABEL.y)).toContain(phone);
  });

  it('ends where it started, because the animation repeats', () => {
    const first = showPhone(START).getBoundingClientRect();
    const last = showPhone(END).getBoundingClientRect();

    expect(last.x).toBeCloseTo(first.x, 1);
    expect(last.y).toBeCloseTo(first.y, 1);
  });
});

it('the red badge of a failed scan pops up, and is larger for a moment than at the end', () => {
  const widthAfter = (seconds: number) => {
    const badge = showShape(AIR_PUVRA_SCAN_QR_CODE_ERROR, { seconds, color: 'rgb(240,65,65)' });
    return Math.round(badge?.getBoundingClientRect().width ?? 0);
  };

  const widths = { start: widthAfter(0), soonAfter: widthAfter(0.25), end: widthAfter(1) };
  expect(widths).toEqual({ start: 0, soonAfter: 50, end: 45 });
});

/**
 * Shows one moment of an animation at its original size, in the upper left corner of the page. Returns the first visible
 * shape of this colour.
 */
function showShape(source: LottieDocument, { seconds, color }: { seconds: number; color: string }) {
  const container = document.createElement('div');
  container.style.cssText = `position: fixed; left: 0; top: 0; width: ${source.w}px; height: ${source.h}px`;
  document.body.replaceChildren(container);
  const player = lottie.loadAnimation({
    container,
    renderer: 'svg',
    autoplay: false,
    animationData: structuredClone(source),
  });
  onTestFinished(() => player.destroy());
  const lastFrame = source.op - 0.01;
  player.goToAndStop(Math.min(seconds * source.fr, lastFrame), true);

  const shapes = container.querySelectorAll<SVGPathElement>(`path[fill="${color}"]`);
  return [...shapes].find((shape) => shape.getBoundingClientRect().width > 0);
}
