import { describe, expect, it } from 'vitest';
import { measureBadge, showScan } from './testing/showScan';

// An animation shows users how to scan the label of an air filter: a hand lifts a phone over the label, which is visible
// through a hole in the phone, the viewfinder.
describe('the drawn phone', () => {
  it('is upright during the scan', () => {
    const { phone } = showScan('during the scan');

    expect(phone.tilt).toBeCloseTo(0);
  });

  it('has the label in the middle of its viewfinder during the scan', () => {
    const { phone, label } = showScan('during the scan');

    const { center } = phone.measureViewfinder();
    expect(center.x).toBeCloseTo(label.x, 0);
    expect(center.y).toBeCloseTo(label.y, 0);
  });

  it('is less than twice as wide as its viewfinder', () => {
    const { phone } = showScan('during the scan');

    expect(phone.width).toBeLessThan(2 * phone.measureViewfinder().width);
  });

  it('covers the label after the scan, because the viewfinder closes', () => {
    const { phone, label } = showScan('after the scan');

    expect(phone.covers(label)).toBe(true);
  });

  it('ends where it started, because the animation repeats', () => {
    const { phone: firstPhone } = showScan('start');
    const { phone: lastPhone } = showScan('end');

    expect(lastPhone.x).toBeCloseTo(firstPhone.x, 1);
    expect(lastPhone.y).toBeCloseTo(firstPhone.y, 1);
  });
});

// A red badge appears when a scan has failed. It pops up: for a moment, it is larger than its final size of 45 pixels.
describe('the badge of a failed scan', () => {
  it.each([
    ['is invisible at first', { seconds: 0, width: 0 }],
    ['is too large for a moment', { seconds: 0.25, width: 50 }],
    ['then has its final size', { seconds: 0.3, width: 45 }],
    ['keeps this size', { seconds: 0.99, width: 45 }],
  ])('%s', (_, { seconds, width }) => {
    expect(measureBadge({ seconds })).toBe(width);
  });
});
