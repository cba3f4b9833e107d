import { expect, test } from 'vitest';
import {
  getRightElementDurationTime,
  getRightElementFadeInOut,
  getTransitionDurationTime,
} from './durationTexts';

test.each([
  [undefined, '0 ms', '0 ms', '00:00:00:00'],
  [12_340, '12 s 34 cs ', '12 s 34 cs ', '00:00:12:34'],
  [340, '34 cs ', '34 cs ', '00:00:00:34'],
  [3_601_000, '1 h 1 s ', '1 h ', '01:00:01:00'],
  [90 * 60_000, '1 h 30 m ', '1 h 30 m ', '01:30:00:00'],
  [30 * 3_600_000 + 50, '30 h 5 cs ', '30 h ', '30:00:00:05'],
])('formats %s ms in full, in short and as a clock', (ms, whole, short, clock) => {
  expect(getRightElementFadeInOut(ms)).toBe(whole);
  expect(getRightElementDurationTime(ms)).toBe(short);
  expect(getTransitionDurationTime(ms)).toBe(clock);
});
