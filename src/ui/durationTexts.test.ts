import { expect, test } from 'vitest';
import {
  getRightElementDurationTime,
  getRightElementFadeInOut,
  getTransitionDurationTime,
} from './durationTexts';

// In the texts, "cs" are hundredths of a second. Each unit is followed by a space.

test.each([
  { ms: undefined, text: '0 ms' },
  { ms: 340, text: '34 cs ' },
  { ms: 12_340, text: '12 s 34 cs ' },
  { ms: 3_601_000, text: '1 h 1 s ' },
  { ms: 5_400_000, text: '1 h 30 m ' },
  { ms: 108_000_050, text: '30 h 5 cs ' },
])('a full text has all units that aren’t zero: $ms ms is "$text"', ({ ms, text }) => {
  expect(getRightElementFadeInOut(ms)).toBe(text);
});

test.each([
  { ms: undefined, text: '0 ms' },
  { ms: 340, text: '34 cs ' },
  { ms: 12_340, text: '12 s 34 cs ' },
  { ms: 3_601_000, text: '1 h ' }, // without the single second, because minutes come next
  { ms: 5_400_000, text: '1 h 30 m ' },
  { ms: 108_000_050, text: '30 h ' },
])('a short text has only the largest unit and the next smaller one: $ms ms is "$text"', ({ ms, text }) => {
  expect(getRightElementDurationTime(ms)).toBe(text);
});

test.each([
  { ms: undefined, clock: '00:00:00:00' },
  { ms: 12_340, clock: '00:00:12:34' },
  { ms: 5_400_000, clock: '01:30:00:00' },
  { ms: 108_000_050, clock: '30:00:00:05' },
])('a clock has hours, minutes, seconds and hundredths: $ms ms is $clock', ({ ms, clock }) => {
  expect(getTransitionDurationTime(ms)).toBe(clock);
});
