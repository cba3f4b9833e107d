import { expect, test } from 'vitest';
import {
  getRightElementDurationTime,
  getRightElementFadeInOut,
  getTransitionDurationTime,
} from './durationTexts';

// "cs" are hundredths of a second. Each unit is followed by a space.

const MISSING = undefined;

test.each([
  { ms: MISSING, text: '0 ms' },
  { ms: 340, text: '34 cs ' },
  { ms: 12_340, text: '12 s 34 cs ' },
  { ms: 5_400_000, text: '1 h 30 m ' },
  { ms: 3_601_000, text: '1 h 1 s ' },
  { ms: 108_000_050, text: '30 h 5 cs ' },
])('the duration of a fade has all units that aren’t zero: $text', ({ ms, text }) => {
  expect(getRightElementFadeInOut(ms)).toBe(text);
});

test.each([
  { ms: MISSING, text: '0 ms' },
  { ms: 340, text: '34 cs ' },
  { ms: 12_340, text: '12 s 34 cs ' },
  { ms: 5_400_000, text: '1 h 30 m ' },
  { ms: 3_601_000, text: '1 h ' }, // and a second, which is two units smaller
  { ms: 108_000_050, text: '30 h ' },
])(
  'the duration of an effect’s step has only the largest unit and the next smaller one: $text',
  ({ ms, text }) => {
    expect(getRightElementDurationTime(ms)).toBe(text);
  },
);

test.each([
  { ms: MISSING, text: '00:00:00:00' },
  { ms: 340, text: '00:00:00:34' },
  { ms: 12_340, text: '00:00:12:34' },
  { ms: 5_400_000, text: '01:30:00:00' },
  { ms: 3_601_000, text: '01:00:01:00' },
  { ms: 108_000_050, text: '30:00:00:05' },
])('the duration of a transition looks like a clock, with hundredths: $text', ({ ms, text }) => {
  expect(getTransitionDurationTime(ms)).toBe(text);
});
