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
  { ms: 108_000_050, text: '30 h 5 cs ' }, // there are no days
])('the text of a fade has all units that aren’t zero: $ms ms is $text', ({ ms, text }) => {
  expect(getRightElementFadeInOut(ms)).toBe(text);
});

test.each([
  { ms: undefined, text: '0 ms' },
  { ms: 340, text: '34 cs ' },
  { ms: 12_340, text: '12 s 34 cs ' },
  { ms: 3_601_000, text: '1 h ' }, // without the single second, because minutes come next
  { ms: 5_400_000, text: '1 h 30 m ' },
  { ms: 108_000_050, text: '30 h ' },
])(
  'the text of a step only has its largest unit and the next smaller one: $ms ms is $text',
  ({ ms, text }) => {
    expect(getRightElementDurationTime(ms)).toBe(text);
  },
);

test.each([
  { ms: undefined, text: '00:00:00:00' },
  { ms: 12_340, text: '00:00:12:34' },
  { ms: 5_400_000, text: '01:30:00:00' },
  { ms: 108_000_050, text: '30:00:00:05' },
])('the text of a transition looks like a clock with hundredths: $ms ms is $text', ({ ms, text }) => {
  expect(getTransitionDurationTime(ms)).toBe(text);
});
