import { describe, expect, it, test } from 'vitest';
import { AIR_PUVRA_SCAN_QR_CODE, AIR_PUVRA_SCAN_QR_CODE_ERROR } from './index';
import { distancesToHoleEdges, findShape, showFrame } from './testing/showFrame';

// The animation shows how to scan the label of an air filter: a hand holds a yellow phone over the label. The phone's
// viewfinder is a hole in the drawing, through which the label is visible.
describe('the drawn phone that scans a label', () => {
  /** Moments of the animation, as numbers of its 420 frames. */
  const Frame = { first: 0, duringScan: 180, afterScan: 285, last: 419.99 };

  it('is upright during the scan', () => {
    showFrame(AIR_PUVRA_SCAN_QR_CODE, Frame.duringScan);

    const UPRIGHT_WIDTH = 53; // the phone is drawn 53 pixels wide, and takes up more if it is tilted
    expect(findPhone().getBoundingClientRect().width).toBeCloseTo(UPRIGHT_WIDTH, 0);
  });

  it('has the label in the middle of its viewfinder during the scan', () => {
    showFrame(AIR_PUVRA_SCAN_QR_CODE, Frame.duringScan);

    const { left, right, top, bottom } = distancesFromLabelToViewfinderEdges();
    expect(left + right, 'width of the viewfinder').toBeGreaterThan(25); // it is drawn 31 pixels wide
    expect(Math.abs(right - left)).toBeLessThan(1);
    expect(Math.abs(bottom - top)).toBeLessThan(1);
  });

  it('closes its viewfinder after the scan', () => {
    showFrame(AIR_PUVRA_SCAN_QR_CODE, Frame.afterScan);

    expect(distancesFromLabelToViewfinderEdges()).toEqual({ left: 0, right: 0, top: 0, bottom: 0 });
  });

  it('ends where it started, because the animation repeats', () => {
    showFrame(AIR_PUVRA_SCAN_QR_CODE, Frame.first);
    const start = findPhone().getBoundingClientRect();

    showFrame(AIR_PUVRA_SCAN_QR_CODE, Frame.last);
    const end = findPhone().getBoundingClientRect();

    expect(Math.abs(end.x - start.x)).toBeLessThan(0.1);
    expect(Math.abs(end.y - start.y)).toBeLessThan(0.1);
  });

  const findPhone = () => findShape('rgb(255,227,85)')!; // the only yellow shape

  /** Measures from the middle of the label. All distances are 0 if the phone covers the label. */
  function distancesFromLabelToViewfinderEdges() {
    const middleOfLabel = { x: 79, y: 73 }; // the label never moves
    return distancesToHoleEdges(findPhone(), middleOfLabel);
  }
});

test('the red badge of a failed scan grows to 50 pixels, then shrinks to its final 45', () => {
  const Frame = { first: 0, largest: 25, settled: 30, last: 99 };
  /** Returns the width of the badge in pixels, or 0 if the badge isn't visible. */
  const widthAt = (frame: number) => {
    showFrame(AIR_PUVRA_SCAN_QR_CODE_ERROR, frame);
    const badge = findShape('rgb(240,65,65)');
    return Math.round(badge?.getBoundingClientRect().width ?? 0);
  };

  expect(widthAt(Frame.first)).toBe(0);
  expect(widthAt(Frame.largest)).toBe(50);
  expect(widthAt(Frame.settled)).toBe(45);
  expect(widthAt(Frame.last)).toBe(45);
});
