import { describe, expect, it, test } from 'vitest';
import { AIR_PUVRA_SCAN_QR_CODE, AIR_PUVRA_SCAN_QR_CODE_ERROR } from './index';
import { findShape, measureHole, showFrame } from './testing/showFrame';

// The animation shows how to scan a label: a hand holds a yellow phone over it, and the label is visible in the phone's
// viewfinder. After a redesign, adapt the frames, positions and colours below.
describe('the drawn phone that scans a label', () => {
  /** Moments of the animation, as numbers of its 420 frames. */
  const Frame = { first: 0, duringScan: 180, afterScan: 285, last: 419.99 };
  const middleOfLabel = { x: 79, y: 73 }; // the label never moves
  const findPhone = () => findShape('rgb(255,227,85)')!; // the only yellow shape
  /** The viewfinder is a hole in the drawn phone, through which the label is visible. */
  const measureViewfinder = () => measureHole(findPhone(), { around: middleOfLabel });

  it('is upright during the scan', () => {
    showFrame(AIR_PUVRA_SCAN_QR_CODE, Frame.duringScan);

    const UPRIGHT_WIDTH = 53; // pixels; a tilted phone takes up more
    expect(findPhone().getBoundingClientRect().width).toBeCloseTo(UPRIGHT_WIDTH, 0);
  });

  it('has the label in the middle of its viewfinder during the scan', () => {
    showFrame(AIR_PUVRA_SCAN_QR_CODE, Frame.duringScan);

    const viewfinder = measureViewfinder();
    expect(viewfinder.centerX).toBeCloseTo(middleOfLabel.x, 0);
    expect(viewfinder.centerY).toBeCloseTo(middleOfLabel.y, 0);
  });

  it('has a viewfinder that is more than half as wide as the phone', () => {
    showFrame(AIR_PUVRA_SCAN_QR_CODE, Frame.duringScan);

    const viewfinder = measureViewfinder();
    expect(viewfinder.width).toBeGreaterThan(findPhone().getBoundingClientRect().width / 2);
  });

  it('covers the label after the scan', () => {
    showFrame(AIR_PUVRA_SCAN_QR_CODE, Frame.afterScan);

    const shapesOverLabel = document.elementsFromPoint(middleOfLabel.x, middleOfLabel.y);
    expect(shapesOverLabel).toContain(findPhone());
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

test('the red badge of a failed scan grows to 50 pixels, then shrinks to 45', () => {
  expect(measureBadge({ frame: 0 })).toBe(0);
  expect(measureBadge({ frame: 25 })).toBe(50);
  expect(measureBadge({ frame: 30 })).toBe(45);
  expect(measureBadge({ frame: 99 })).toBe(45); // the last frame
});

/** Returns the width of the badge in pixels, or 0 if the badge isn't visible. */
function measureBadge({ frame }: { frame: number }): number {
  showFrame(AIR_PUVRA_SCAN_QR_CODE_ERROR, frame);
  const badge = findShape('rgb(240,65,65)');
  return Math.round(badge?.getBoundingClientRect().width ?? 0);
}
